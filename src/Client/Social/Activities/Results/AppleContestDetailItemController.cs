/*
 * Writes a team's apple, worm and received worm counts into its row, each time the base class
 * shows the team or refreshes its scores.
 */
using DefProto;

namespace Client;

public sealed class AppleContestDetailItemController : ContestDetailItemController
{
    public Text textAppleNum;
    public Text textWormNum;
    public Text textReceiveWormNum;

    private protected override void Show(Team team)
    {
        textAppleNum.Value = $"{team.AppleNum}";
        textWormNum.Value = $"{team.BugNum}";
        textReceiveWormNum.Value = $"{team.BugReceiveNum}";
    }
}
