/*
 * Shows the window for ride invitations with invented invitations from players whom Crowd adds
 * beforehand.
 */
using DefProto;

namespace Gallery;

public sealed class ParkFacilityInviteeControllerSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers(4);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkFacilityInvitee, args: CreateInvitation(0, Facility.Types.Type.TferrisWheel));
        // Comes after opening, because the window starts to listen for this event in OnOpened. It
        // then lists a second row.
        EventDispatcher.Instance.DispatchEvent(EventType.ParkTrainStationInvite, CreateInvitation(3, Facility.Types.Type.TtrainStation));
    }

    public void ShowProposal()
    {
        Crowd.AddPlayers(4);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkFacilityInvitee, args: CreateInvitation(3, Facility.Types.Type.TbecomeCouple));
    }

    /// <summary>
    /// The index counts from 0, and ElementAt throws if there are too few other players.
    /// </summary>
    private static SCFacilityInvitePush CreateInvitation(int inviterIndex, Facility.Types.Type ride) =>
        new() { Type = ride, InviterUid = GameManager.Instance.OtherPlayers.Keys.ElementAt(inviterIndex) };
}
