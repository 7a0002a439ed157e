/*
 * Adds apple and worm totals to the team window, with zeros if the player has no team.
 */
using DefProto;

namespace Client;

public sealed class AppleContestTeamDetailController : ContestTeamDetailController
{
    public Text textTeamAppleNum;
    public Text textTeamWormNum;
    public Text textTeamReceivedWormNum;

    private protected override void ShowTeamTotals(Team? team)
    {
        textTeamAppleNum.Value = $"{team?.AppleNum ?? 0}";
        textTeamWormNum.Value = $"{team?.BugNum ?? 0}";
        textTeamReceivedWormNum.Value = $"{team?.BugReceiveNum ?? 0}";
    }

    /// <summary>
    /// Worms break ties: 5 apples and 2 worms rank above 5 apples and 1 worm.
    /// </summary>
    private protected override IEnumerable<TeamMate> SortMembers(IEnumerable<TeamMate> members) =>
        members.OrderByDescending(mate => mate.AppleNum).ThenByDescending(mate => mate.BugNum);
}
