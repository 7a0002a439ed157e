using DefProto;
using Tables;
using CancelType = DefProto.Invite.Types.CancelType;

namespace Server;

/// <summary>Challenges between players of the park. What follows when both have agreed is in the other part.</summary>
public sealed partial class Duels(ParkServer server) : Feature(server), IOccupation
{
    private static readonly Refusal IsBusy = new("OBE-311", "the player is on a ride, or fights already");
    private static readonly Refusal NotInvited = new("OBE-312", "the invitation does not stand any more");

    private long lastId;

    private Invitations Invitations => Server.Get<Invitations>();

    private TableGlobalConfig Config => Server.Tables.Get<TableGlobalConfig>()!.Rows[0];

    [Route("room.duel.invite")]
    public Answer<SCDuelInvite> Invite(Player player, Scene scene, CSDuelInvite request)
    {
        if (scene.Type != "park"
            || scene.Find(request.InviteUid) is not { } guest
            || guest == player
            || Server.Get<Facilities>().IsOccupied(scene, player)
            || (guest is Resident called
                ? !Server.Get<Residents>().TryMakeAvailable(player, called)
                : Server.Get<Facilities>().IsOccupied(scene, guest)))
            return IsBusy;
        var time = TimeSpan.FromSeconds(Config.DuelInviteDuration);
        var timeOut = Server.Clock.Milliseconds + (long)time.TotalMilliseconds;
        var made = new DuelInvitation(++lastId, scene, player, guest, timeOut);
        if (Invitations.Ask(made, time) is { } refusal) return refusal;
        made.Ask();
        if (guest is Resident resident)
        {
            Server.Get<Residents>().Answer(resident, player, () =>
            {
                if (Invitations.Take<DuelInvitation>(asked => asked == made) is not null) Agree(made);
            });
        }
        return new SCDuelInvite { Id = made.Id, GameId = made.Id, TimeOut = timeOut };
    }

    /// <summary>Somebody takes back their challenge; the yes may be on its way to them.</summary>
    [Route("room.duel.inviteCancel")]
    public SCDuelInviteCancel Cancel(Player player, Scene scene, CSDuelInviteCancel request)
    {
        Invitations.End(
            other => other is DuelInvitation invitation && invitation.Id == request.Id && invitation.From == player,
            InvitationEnd.Withdrawn,
            player);
        if (Find(player, request.Id) is { HasBegun: false } duel && duel.First.Player == player) CallOff(duel, player, "对方取消了邀请");
        return new SCDuelInviteCancel();
    }

    [Route("room.duel.inviteReply")]
    public Answer<SCDuelInviteReply> Reply(Player player, Scene scene, CSDuelInviteReply request)
    {
        var asked = Invitations.Take<DuelInvitation>(invitation => invitation.Id == request.Id && invitation.To == player);
        // A refusal may come after the invitation has lapsed: that changes nothing.
        if (asked is null) return request.IsAgree ? NotInvited : new SCDuelInviteReply();
        if (request.IsAgree) return Agree(asked) ? new SCDuelInviteReply() : NotInvited;
        Invitations.Decline(asked);
        return new SCDuelInviteReply();
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (Find(player) is { } duel) GiveUp(duel, player, hasLeft: true);
        punished.Remove(player);
    }

    /// <summary>Whether somebody fights, or is about to.</summary>
    public bool Holds(Player player) => Find(player) is not null;

    internal override IEnumerable<Player> MatesOf(Player player) => Find(player)?.Both.Select(one => one.Player) ?? [];

    bool IOccupation.Occupies(Resident resident) => Holds(resident);

    private bool Agree(DuelInvitation invitation)
    {
        var (scene, inviter, invitee) = (invitation.Scene!, invitation.From, invitation.To);
        var rides = Server.Get<Facilities>();
        if (rides.IsOccupied(scene, inviter) || rides.IsOccupied(scene, invitee))
        {
            invitation.Answer(isAgreed: false, CancelType.CtisPlaying);
            return false;
        }
        // Whoever fights hears of it first, and no longer reads what else ends.
        invitation.Answer(isAgreed: true);
        Invitations.EndCounterInvitation(invitation);
        Invitations.EndSceneInvitations(inviter, InvitationEnd.Busy);
        Invitations.EndSceneInvitations(invitee, InvitationEnd.AcceptedOther);
        foreach (var resident in new[] { inviter, invitee }.OfType<Resident>()) resident.Occupation = this;
        Expect(new Duel(invitation.Id, scene, inviter, invitee));
        return true;
    }
}
