/*
 * Shows a team's points, captures, survivors and camp colour, with zeros while it has no
 * GhostData.
 */
using DefProto;
using Color = Engine.Color;

namespace Client;

public sealed class GhostChaseDetailItemController : ContestDetailItemController
{
    private static readonly Color Blue = new(0.14509805f, 0.7137255f, 1);
    /// <summary>
    /// Despite its name, this colour is a yellow.
    /// </summary>
    private static readonly Color Red = new(1, 0.8352941f, 0.14509805f);

    public Text textScore;
    public Text textCaptures;
    public Text textSurvivor;
    public Image campFlag;

    private protected override void Show(Team team)
    {
        textScore.Value = $"积分:{team.GhostData?.Points ?? 0}";
        textCaptures.Value = $"捉到{team.GhostData?.Captures ?? 0}人";
        textSurvivor.Value = $"队伍存活{team.GhostData?.HumanCnt ?? 0}人";
        // Any camp but blue, or missing GhostData, gets the Red colour.
        campFlag.Color = team.GhostData?.Camp == GhostGameCamp.Blue ? Blue : Red;
    }
}
