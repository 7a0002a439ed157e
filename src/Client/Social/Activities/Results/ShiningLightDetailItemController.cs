/*
 * Writes a team's starlight points into its row, or 0 without StarLightData.
 */
using DefProto;

namespace Client;

public sealed class ShiningLightDetailItemController : ContestDetailItemController
{
    public Text textScore;

    private protected override void Show(Team team) => textScore.Value = $"积分:{team.StarLightData?.Points ?? 0}";
}
