using DefProto;

namespace Server;

/// <summary>An invitation to come to the inviter's scene. It ends when the inviter leaves that scene.</summary>
internal sealed class SceneInvitation(Player inviter, Player invitee) : Invitation(inviter, invitee)
{
    /// <summary>How long an invitation stays open. The invitee may want to finish a game first.</summary>
    public static readonly TimeSpan Lifetime = TimeSpan.FromHours(1);

    public override bool Replaces(Invitation earlier) => Replaces(this, earlier);

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy) => PushInvitationEnd(this);

    /// <summary>
    /// Returns whether a new invitation to a scene or lobby replaces an earlier one. The invitee's client shows only one from each player.
    /// </summary>
    public static bool Replaces(Invitation invitation, Invitation earlier) =>
        earlier is SceneInvitation or LobbyInvitation && (earlier.From, earlier.To) == (invitation.From, invitation.To);

    /// <summary>Tells the invitee's client to stop showing an invitation that has ended.</summary>
    public static void PushInvitationEnd(Invitation invitation) => invitation.To.Push(
        "room.user.scene_invite_push",
        new SCUserSceneInvite { InviterUid = invitation.From.Uid, InviteeUid = invitation.To.Uid, IsOver = true });
}
