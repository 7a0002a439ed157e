/*
 * Writes a team member's star points into a result row, with 0 for a member who has no star data.
 */
using DefProto;

namespace Client;

public sealed class ShiningLightTeamDetailItemController : ContestTeamDetailItemController
{
    public Text textScore;

    private protected override void Show(TeamMate mate) => textScore.Value = $"积分:{mate.StarLightData?.Points ?? 0}";
}
