/*
 * Shows a member's points and captures, and marks those who are ghosts.
 */
using DefProto;

namespace Client;

public sealed class GhostChaseTeamDetailItemController : ContestTeamDetailItemController
{
    public Text textScore;
    public Text textCaptures;
    public SceneObject imageGhostHead;

    private protected override void Show(TeamMate mate)
    {
        textScore.Value = $"积分:{mate.GhostData?.Points ?? 0}";
        textCaptures.Value = $"捉到{mate.GhostData?.Captures ?? 0}人";
        // Missing GhostData compares as not a ghost, which hides the head.
        imageGhostHead.IsActive = mate.GhostData?.Kind == TeamMateGhostData.Types.Kind.Ghost;
    }
}
