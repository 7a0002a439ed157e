using DefProto;

namespace Server;

/// <summary>Somebody calls somebody else to where they are themselves. Whoever was called may come as long as they are there.</summary>
internal sealed class SceneInvitation(Player inviter, Player invitee) : Invitation(inviter, invitee)
{
    /// <summary>Whoever is called while they play may come afterwards.</summary>
    public static readonly TimeSpan LongestAbsence = TimeSpan.FromHours(1);

    /// <summary>One may call several.</summary>
    public override bool Replaces(Invitation before) => before is SceneInvitation && (before.From, before.To) == (From, To);

    public override void NotifyEnd(InvitationEnd how, Player? by) => Withdraw(this);

    /// <summary>Who was called elsewhere need not be asked about it any more.</summary>
    public static void Withdraw(Invitation invitation) => invitation.To.Push(
        "room.user.scene_invite_push",
        new SCUserSceneInvite { InviterUid = invitation.From.Uid, InviteeUid = invitation.To.Uid, IsOver = true });
}
