using DefProto;

namespace Server;

/// <summary>Somebody calls somebody else to where they are themselves. Whoever was called may come as long as they are there.</summary>
internal sealed class SceneInvitation(Player inviter, Player invitee) : Question(inviter, invitee)
{
    /// <summary>Whoever is called while they play may come afterwards.</summary>
    public static readonly TimeSpan LongestAbsence = TimeSpan.FromHours(1);

    /// <summary>One may call several.</summary>
    public override bool Replaces(Question before) => before is SceneInvitation && (before.From, before.To) == (From, To);

    public override void Tell(Denial how, Player? by) => Withdraw(this);

    /// <summary>Who was called elsewhere need not be asked about it any more.</summary>
    public static void Withdraw(Question call) => call.To.Push(
        "room.user.scene_invite_push", new SCUserSceneInvite { InviterUid = call.From.Uid, InviteeUid = call.To.Uid, IsOver = true });
}
