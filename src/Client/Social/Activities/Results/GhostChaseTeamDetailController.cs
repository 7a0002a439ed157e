/*
 * Adds the team's points, captures and survivors to the team window, with zeros if there is no
 * team or no GhostData.
 */
using DefProto;

namespace Client;

public sealed class GhostChaseTeamDetailController : ContestTeamDetailController
{
    public Text textScore;
    public Text textCaptures;
    public Text textSurvivor;

    private protected override void ShowTeamTotals(Team? team)
    {
        textScore.Value = $"积分:{team?.GhostData?.Points ?? 0}";
        textCaptures.Value = $"捉到{team?.GhostData?.Captures ?? 0}人";
        textSurvivor.Value = $"队伍存活{team?.GhostData?.HumanCnt ?? 0}人";
    }

    /// <summary>
    /// Members without GhostData rank as 0 points, and equal scores keep their order.
    /// </summary>
    private protected override IEnumerable<TeamMate> SortMembers(IEnumerable<TeamMate> members) =>
        members.OrderByDescending(mate => mate.GhostData?.Points ?? 0);
}
