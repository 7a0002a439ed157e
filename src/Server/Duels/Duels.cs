using DefProto;
using Tables;
using CancelType = DefProto.Invite.Types.CancelType;

namespace Server;

/// <summary>Challenges between players of the park. What follows when both have agreed is in the other part.</summary>
public sealed partial class Duels(ParkServer server) : Feature(server)
{
    private static readonly Refusal IsBusy = new("OBE-311", "the player is on a ride, or fights already");
    private static readonly Refusal NotInvited = new("OBE-312", "the invitation does not stand any more");

    private readonly List<DuelInvitation> invitations = [];
    private long lastId;

    private TableGlobalConfig Config => Server.Tables.Get<TableGlobalConfig>()!.Rows[0];

    [Route("room.duel.invite")]
    public Answer<SCDuelInvite> Invite(Player player, Scene scene, CSDuelInvite request)
    {
        if (scene.Type != "park" || scene.Find(request.InviteUid) is not { } guest || guest == player || IsTaken(scene, guest) || IsTaken(scene, player)) return IsBusy;
        foreach (var before in Take(invitation => invitation.Inviter == player)) Withdraw(before, CancelType.Ctmanual);
        var time = TimeSpan.FromSeconds(Config.DuelInviteDuration);
        var made = new DuelInvitation(++lastId, scene, player, guest, Server.Clock.Milliseconds + (long)time.TotalMilliseconds);
        invitations.Add(made);
        guest.Push("room.duel.invite_push", Describe(made));
        Server.Clock.After(time, () => Lapse(made));
        if (guest is Resident resident) Ask(resident, made);
        return new SCDuelInvite { Id = made.Id, GameId = made.Id, TimeOut = made.TimeOut };
    }

    /// <summary>Somebody takes back their challenge.</summary>
    [Route("room.duel.inviteCancel")]
    public SCDuelInviteCancel Cancel(Player player, Scene scene, CSDuelInviteCancel request)
    {
        foreach (var invitation in Take(invitation => invitation.Id == request.Id && invitation.Inviter == player)) Withdraw(invitation, CancelType.Ctmanual);
        return new SCDuelInviteCancel();
    }

    [Route("room.duel.inviteReply")]
    public Answer<SCDuelInviteReply> Reply(Player player, Scene scene, CSDuelInviteReply request)
    {
        var asked = Take(invitation => invitation.Id == request.Id && invitation.Invitee == player);
        // A refusal may come after the invitation has lapsed: that changes nothing.
        if (asked.Count == 0) return request.IsAgree ? NotInvited : new SCDuelInviteReply();
        if (request.IsAgree) return Agree(asked[0]) ? new SCDuelInviteReply() : NotInvited;
        Tell(asked[0], CancelType.Ctmanual);
        return new SCDuelInviteReply();
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        DropInvitations(player, CancelType.CtleaveScene, CancelType.CtleaveScene);
        if (Find(player) is { } duel) GiveUp(duel, player, hasLeft: true);
    }

    /// <summary>Whether somebody fights, or is about to.</summary>
    public bool Holds(Player player) => Find(player) is not null;

    private static SCDuelInvitePush Describe(DuelInvitation invitation) =>
        new() { Id = invitation.Id, GameId = invitation.Id, InviterUid = invitation.Inviter.Uid, TimeOut = invitation.TimeOut };

    private void Withdraw(DuelInvitation invitation, CancelType why)
    {
        var push = Describe(invitation);
        (push.Cancel, push.CancelType) = (true, why);
        invitation.Invitee.Push("room.duel.invite_push", push);
        Release(invitation.Invitee);
    }

    /// <summary>Tells who has challenged somebody that it comes to nothing, or to a duel.</summary>
    private static void Tell(DuelInvitation invitation, CancelType why, bool isAgreed = false)
    {
        invitation.Inviter.Push("room.duel.invitereply_push", new SCDuelInviteReplyPush
        {
            Id = invitation.Id,
            GameId = invitation.Id,
            InviteeUid = invitation.Invitee.Uid,
            IsAgree = isAgreed,
            CancelType = why,
        });
    }

    /// <summary>Lets a resident go their own way again, unless a ride has them by now.</summary>
    private void Release(Player player)
    {
        if (player is Resident { Scene: { } scene } resident && Server.Get<Facilities>().FindRide(scene, resident) is null)
            (resident.IsBusy, resident.Goal) = (false, null);
    }

    private bool IsTaken(Scene scene, Player player) =>
        player is Resident { IsBusy: true } || Holds(player) || Server.Get<Facilities>().FindRide(scene, player) is not null;

    /// <summary>A resident stops, turns to who challenges them, and agrees after a moment.</summary>
    private void Ask(Resident resident, DuelInvitation invitation)
    {
        resident.IsBusy = true;
        Residents.Face(resident, invitation.Inviter.Position);
        Server.Clock.After(TimeSpan.FromSeconds(1.5 + Server.Random.NextDouble() * 2), () =>
        {
            if (invitations.Remove(invitation)) Agree(invitation);
        });
    }

    private bool Agree(DuelInvitation invitation)
    {
        var (scene, inviter, invitee) = (invitation.Scene, invitation.Inviter, invitation.Invitee);
        var rides = Server.Get<Facilities>();
        if (Holds(inviter) || Holds(invitee) || rides.FindRide(scene, inviter) is not null || rides.FindRide(scene, invitee) is not null)
        {
            Tell(invitation, CancelType.CtisPlaying);
            Release(invitee);
            return false;
        }
        DropInvitations(inviter, CancelType.CtisPlaying, CancelType.CtisPlaying);
        DropInvitations(invitee, CancelType.CtisPlaying, CancelType.CtagreeAnother);
        Expect(new Duel(invitation.Id, scene, inviter, invitee));
        Tell(invitation, CancelType.Ctidle, isAgreed: true);
        return true;
    }

    private void Lapse(DuelInvitation invitation)
    {
        if (!invitations.Remove(invitation)) return;
        Withdraw(invitation, CancelType.CttimeOut);
        Tell(invitation, CancelType.CttimeOut);
    }

    /// <summary>Ends whatever somebody has asked, or was asked.</summary>
    private void DropInvitations(Player player, CancelType asInviter, CancelType asInvitee)
    {
        foreach (var invitation in Take(invitation => invitation.Inviter == player)) Withdraw(invitation, asInviter);
        foreach (var invitation in Take(invitation => invitation.Invitee == player)) Tell(invitation, asInvitee);
    }

    private List<DuelInvitation> Take(Predicate<DuelInvitation> condition)
    {
        var taken = invitations.FindAll(condition);
        invitations.RemoveAll(condition);
        return taken;
    }
}
