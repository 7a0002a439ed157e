/*
 * Keeps the scores of the leader, the player, their team and both camps on screen during a chase.
 * Each update recalculates everything from DataManager, whichever team changed.
 */
using DefProto;

namespace Client;

public sealed class GhostChaseScoreInfoController : ContestScoreInfoController
{
    public Text textTopScore;
    public Text textMyScore;
    public Text textTeamScore;
    public Text textRedScore;
    public Text textBlueScore;

    private protected override void UpdateScoreInfo(int teamID)
    {
        var data = DataManager.Instance;
        // Players see these three texts and other roles don't. While the role is None, their
        // visibility stays as it was.
        if (data.activityRole != ActivityRole.None)
            textTopScore.Object.IsActive = textMyScore.Object.IsActive = textTeamScore.Object.IsActive =
                data.activityRole == ActivityRole.Player;
        textTeamScore.Value = $"队伍积分:{data.GetSelfTeamData()?.GhostData?.Points ?? 0}";
        textMyScore.Value = $"我的积分:{data.GetSelfTeamMateInfo()?.GhostData?.Points ?? 0}";
        // Without a leading team, the previous text stays.
        if (data.GetMaxGhostScoreTeamData() is { } top) textTopScore.Value = $"{top.Name}队:{top.GhostData?.Points ?? 0}";
        textRedScore.Value = $"{CountUncaughtPlayers(isRedCamp: true)}";
        // Teams without GhostData count towards this side, because the filter only asks whether
        // the camp is red.
        textBlueScore.Value = $"{CountUncaughtPlayers(isRedCamp: false)}";
    }

    /// <summary>Returns how many players of the red or the blue camp haven't been caught yet.</summary>
    private static int CountUncaughtPlayers(bool isRedCamp) => DataManager.Instance.teamData.Values
        .Where(team => team.GhostData?.Camp == GhostGameCamp.Red == isRedCamp)
        .Sum(team => team.Players.Count(mate => mate.GhostData?.Kind == TeamMateGhostData.Types.Kind.Human));
}
