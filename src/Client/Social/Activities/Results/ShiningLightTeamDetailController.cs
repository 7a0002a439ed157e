/*
 * Adds the team's starlight points to the team window and ranks members by theirs, counting
 * missing data as 0.
 */
using DefProto;

namespace Client;

public sealed class ShiningLightTeamDetailController : ContestTeamDetailController
{
    public Text textScore;

    private protected override void ShowTeamTotals(Team? team) => textScore.Value = $"积分:{team?.StarLightData?.Points ?? 0}";

    private protected override IEnumerable<TeamMate> SortMembers(IEnumerable<TeamMate> members) =>
        members.OrderByDescending(mate => mate.StarLightData?.Points ?? 0);
}
