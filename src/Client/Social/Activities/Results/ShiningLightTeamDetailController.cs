using DefProto;

namespace Client;

public sealed class ShiningLightTeamDetailController : ContestTeamDetailController
{
    public Text textScore;

    private protected override void ShowSums(Team? team) => textScore.Value = $"积分:{team?.StarLightData?.Points ?? 0}";

    private protected override IEnumerable<TeamMate> Sort(IEnumerable<TeamMate> mates) =>
        mates.OrderByDescending(mate => mate.StarLightData?.Points ?? 0);
}
