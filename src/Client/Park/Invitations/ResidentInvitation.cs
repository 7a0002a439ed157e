/*
 * Shows a single invitation until the player answers it, starts a task, or a push cancels it.
 * OnOpened stores the invitation and starts listening, and the other methods rely on that.
 * Accepting and refusing both send a reply, while a cancelling push only closes the window.
 */
using DefProto;

namespace Client;

/// <summary>A resident's invitation to a ride. It appears at the side of the screen, and disappears when it expires.</summary>
public sealed class ResidentInvitation : UITopWindow<SCFacilityInvitePush>
{
    public Text textMsg;

    [NotASetting]
    public SCFacilityInvitePush invitation { get; private set; }

    public override void Close()
    {
        OnClosed();
        Release();
    }

    public void OnClickJoin()
    {
        // The window closes without waiting for the reply, so the success callback works with this
        // local instead of the window's property.
        var accepted = invitation;
        GameService.Instance.OnSendCSFacilityReply(
            accepted.Type, accepted.Id, accepted.InviterUid, true,
            () => ParkFacilityInviteeController.Go(accepted), (_, _) => Util.ShowFlyText("对方已取消邀请", 2));
        Close();
    }

    public void OnClickRefuse()
    {
        GameService.Instance.OnSendCSFacilityReply(invitation.Type, invitation.Id, invitation.InviterUid, false);
        Close();
    }

    protected override void OnOpened(SCFacilityInvitePush? arg)
    {
        invitation = arg!;
        SoundManager.Instance.Play("invitation");
        textMsg.Value = ParkFacilityInviteeItemController.DescribeInvitation(invitation);
        foreach (var name in ParkFacilityInviteeController.Invitations)
            EventDispatcher.Instance.AddListener<SCFacilityInvitePush>(name, OnInvitation);
    }

    /// <summary>Declines the invitation when the player begins something else.</summary>
    protected override void OnFrame()
    {
        if (GameManager.Instance.HasTask) OnClickRefuse();
    }

    private void OnInvitation(SCFacilityInvitePush push)
    {
        // The same events also carry new invitations and cancellations from other inviters, so the
        // flag, inviter and ride type must all match.
        if (push.Cancel && push.InviterUid == invitation.InviterUid && push.Type == invitation.Type) Close();
    }
}
