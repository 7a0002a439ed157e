/*
 * Works in two steps: ShowData stores both scores and displays the old one, and ShowScoreJump
 * later animates from the old score to the new. ShowData must therefore come first.
 */
using RankedPlayer = DefProto.Qualifying.Types.Player;

namespace Client;

/// <summary>Shows the player's own pair, and counts its points up or down after a ranked match.</summary>
public sealed class UIRankGameAccountItem : Component
{
    private const float TextJumpDuration = 1.5f;

    public UIRankPlayerItem[] Players = [];
    public TextJump txt_RankPointCur;
    public Text txt_RankPointChange;

    private int ScoreCur;
    private int ScoreOld;

    public void ShowData(IReadOnlyList<RankedPlayer> players, int score, int oldScore, int gradeId, bool isWin)
    {
        // If the number of players doesn't match the views, the pictures and names are left alone,
        // but the points are still shown.
        if (players.Count != Players.Length) World.Log.Error($"玩家数量:{players.Count} 和UI数量:{Players.Length}不一致 ");
        else foreach (var (view, player) in Players.Zip(players)) view.SetData(player.PhotoUrl, player.Nickname, gradeId);
        (ScoreCur, ScoreOld) = (score, oldScore);
        txt_RankPointCur.Get<Text>()!.Value = $"{oldScore}";
        txt_RankPointChange.Value = Util.GetColorNumStr(score - oldScore, isWin);
    }

    public void ShowScoreJump() => txt_RankPointCur.ShowNumJump(ScoreOld, ScoreCur, TextJumpDuration);
}
