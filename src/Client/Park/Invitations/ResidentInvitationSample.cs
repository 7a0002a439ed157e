/*
 * Opens the resident's window with a Ferris wheel invitation; players are added first, because
 * First throws if there are none.
 */
using DefProto;

namespace Gallery;

public sealed class ResidentInvitationSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers(4);
        UIManager.Instance.OpenLevelWindow(
            UIDef.UIResidentInvitation,
            args: new SCFacilityInvitePush
            {
                Type = Facility.Types.Type.TferrisWheel, InviterUid = GameManager.Instance.OtherPlayers.Keys.First()
            });
    }
}
