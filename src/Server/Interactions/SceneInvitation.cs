using DefProto;

namespace Server;

/// <summary>An invitation to come to the inviter's scene. It stays open until the inviter leaves that scene.</summary>
internal sealed class SceneInvitation(Player inviter, Player invitee) : Invitation(inviter, invitee)
{
    /// <summary>How long an invitation stays open. This is long enough for players who want to finish a game first.</summary>
    public static readonly TimeSpan Lifetime = TimeSpan.FromHours(1);

    /// <summary>A player can invite several others at the same time. Only an earlier invitation to the same player is replaced.</summary>
    public override bool Replaces(Invitation earlier) => earlier is SceneInvitation && (earlier.From, earlier.To) == (From, To);

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy) => PushInvitationEnd(this);

    /// <summary>Tells the invitee's client that an invitation has ended, so that it no longer shows it.</summary>
    public static void PushInvitationEnd(Invitation invitation) => invitation.To.Push(
        "room.user.scene_invite_push",
        new SCUserSceneInvite { InviterUid = invitation.From.Uid, InviteeUid = invitation.To.Uid, IsOver = true });
}
