using Rank = DefProto.Qualifying.Types.Rank;

namespace Client;

/// <summary>A pair in the ranking of the current season.</summary>
public sealed class UIRankMainItem : Component
{
    /// <summary>The decorations for ranks 1, 2 and 3, followed by those for all other ranks.</summary>
    public SceneObject[] _rankObjArray = [];
    public UIRankPlayerItem[] _playerItemArray = [];
    public Text _winTxt;
    public Text _rankTxt;

    /// <summary>Visible if this is the player's own pair.</summary>
    public SceneObject[] _rankBgTransArray = [];

    private Rank? _rank;

    public void SetData(Rank? rank)
    {
        if (rank is null) return;
        _rank = rank;
        var place = rank.Rank_ - 1;
        for (var i = 0; i < _rankObjArray.Length; i++) _rankObjArray[i].IsActive = place <= 2 ? i == place : i > 2;
        if (place > 2) _rankTxt.Value = $"{rank.Rank_}";
        _winTxt.Value = $"{rank.Score}";
        foreach (var (view, player) in _playerItemArray.Zip(rank.Players)) view.SetData(player.PhotoUrl, player.Nickname, rank.Dan);
        SetBG();
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, SetBG);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    private void SetBG()
    {
        var uids = _rank?.Players.Select(player => player.Uid).ToList() ?? [];
        var isOwn = uids.Contains(DataManager.Instance.uid) && uids.Contains(FormTeamDataManager.Instance.PartnerUid);
        foreach (var mark in _rankBgTransArray) mark.IsActive = isOwn;
    }
}
