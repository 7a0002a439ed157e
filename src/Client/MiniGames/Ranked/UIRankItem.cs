using Rank = DefProto.Qualifying.Types.Rank;

namespace Client;

/// <summary>A pair in the ranking of the previous season, or the player's own pair above that list.</summary>
public sealed class UIRankItem : Component
{
    public UIRankPlayerItem[] _uiRankPlayerItemArray = [];

    /// <summary>The pair's rank as a number. The best pairs have a picture instead.</summary>
    public Text _rankTxt;
    public SceneObject[] _rankImgArray = [];
    public SceneObject _unrankedObj;
    public Text _winTxt;
    public Text _standingTxt;

    public void SetRankItemData(Rank? rank)
    {
        ShowRank(rank?.Rank_ ?? 0);
        _winTxt.Value = $"{rank?.Score ?? 0}胜点";
        _standingTxt.Value = $"{rank?.WinCount ?? 0}胜/{rank?.LoseCount ?? 0}负";
        foreach (var view in _uiRankPlayerItemArray) view.Object.IsActive = false;
        if (rank is not { Players.Count: > 0 })
        {
            _uiRankPlayerItemArray[0].Object.IsActive = true;
            _uiRankPlayerItemArray[0].SetData(DataManager.Instance.appIconUrl, DataManager.Instance.nickName, 0);
            return;
        }
        foreach (var (view, player) in _uiRankPlayerItemArray.Zip(rank.Players))
        {
            view.Object.IsActive = true;
            view.SetData(player.PhotoUrl, player.Nickname, rank.Dan);
        }
    }

    private void ShowRank(int rank)
    {
        for (var i = 0; i < _rankImgArray.Length; i++) _rankImgArray[i].IsActive = i == rank - 1;
        _unrankedObj.IsActive = rank == 0;
        _rankTxt.Object.Parent!.IsActive = rank > _rankImgArray.Length;
        _rankTxt.Value = $"{rank}";
    }
}
