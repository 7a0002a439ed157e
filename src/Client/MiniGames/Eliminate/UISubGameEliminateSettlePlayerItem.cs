using DefProto;

namespace Client;

/// <summary>A player's row in the ranking after a match-three game.</summary>
public sealed class UISubGameEliminateSettlePlayerItem : Component
{
    public Text _RankTxt;
    public Text _NameTxt;
    public Text _ScoreTxt;

    /// <summary>Marks the players of the winning team.</summary>
    public SceneObject _WinnerObj;
    public SceneObject _OwnObj;
    public SceneObject goneMark;

    /// <summary>Shows a player's rank, name and score.</summary>
    /// <param name="rankIndex">Position in the ranking, starting at 0.</param>
    public void SetPlayerData(MatchThree.Types.Player? player, int rankIndex)
    {
        if (player is null) return;
        SetRankTxt(rankIndex + 1);
        SetNameTxt(player.NickName);
        SetScoreTxt(player.Score);
    }

    public void SetRankTxt(int rank) => _RankTxt.Value = rank.ToString();

    public void SetNameTxt(string name) => _NameTxt.Value = name;

    public void SetScoreTxt(int score) => _ScoreTxt.Value = score.ToString();

    /// <summary>Hides this row, which is only a template, and adds a copy for each player.</summary>
    internal void ShowRanking(SCMatchThreeInfoPush? info)
    {
        Object.IsActive = false;
        if (info is null) return;
        foreach (var (index, uid) in info.PlayerScoreRank.Index())
        {
            if (!info.Players.TryGetValue(uid, out var player)) continue;
            var row = Object.CopyTo(Object.Parent);
            row.IsActive = true;
            var item = row.Get<UISubGameEliminateSettlePlayerItem>()!;
            item.SetPlayerData(player, index);
            item._WinnerObj.IsActive = player.Color == info.WinTeamColor;
            item._OwnObj.IsActive = uid == DataManager.Instance.uid;
            item.goneMark.IsActive = !SubGameManager.Instance.IsPlayerOnline(uid);
        }
    }
}
