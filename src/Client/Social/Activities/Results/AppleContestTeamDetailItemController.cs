/*
 * Writes one member's apple and worm counts when the base class shows that member in a row.
 */
using DefProto;

namespace Client;

public sealed class AppleContestTeamDetailItemController : ContestTeamDetailItemController
{
    public Text textAppleNum;
    public Text textWormNum;

    private protected override void Show(TeamMate mate)
    {
        textAppleNum.Value = $"{mate.AppleNum}";
        textWormNum.Value = $"{mate.BugNum}";
    }
}
