using DefProto;

namespace Gallery;

public sealed class ParkFacilityInviteeControllerSample : Sample
{
    public void Usual()
    {
        Crowd.Join(4);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkFacilityInvitee, args: Invitation(0, Facility.Types.Type.TferrisWheel));
        EventDispatcher.Instance.DispatchEvent(EventType.ParkTrainStationInvite, Invitation(3, Facility.Types.Type.TtrainStation));
    }

    public void Proposal()
    {
        Crowd.Join(4);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkFacilityInvitee, args: Invitation(3, Facility.Types.Type.TbecomeCouple));
    }

    private static SCFacilityInvitePush Invitation(int inviter, Facility.Types.Type ride) =>
        new() { Type = ride, InviterUid = GameManager.Instance.OtherPlayers.Keys.ElementAt(inviter) };
}
