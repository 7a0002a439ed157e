using DefProto;

namespace Server;

/// <summary>An invitation to come to the inviter's scene. It ends when the inviter leaves that scene.</summary>
internal sealed class SceneInvitation(Player inviter, Player invitee) : Invitation(inviter, invitee)
{
    /// <summary>How long an invitation stays open. The invitee may want to finish a game first.</summary>
    public static readonly TimeSpan Lifetime = TimeSpan.FromHours(1);

    /// <summary>A player can invite several others at the same time. Only an earlier invitation to the same player is replaced.</summary>
    public override bool Replaces(Invitation earlier) => earlier is SceneInvitation && (earlier.From, earlier.To) == (From, To);

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy) => PushInvitationEnd(this);

    /// <summary>Tells the invitee's client to stop showing an invitation that has ended.</summary>
    public static void PushInvitationEnd(Invitation invitation) => invitation.To.Push(
        "room.user.scene_invite_push",
        new SCUserSceneInvite { InviterUid = invitation.From.Uid, InviteeUid = invitation.To.Uid, IsOver = true });
}
