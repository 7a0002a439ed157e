/*
 * Turns an invitation into a duel and answers whether a player is in one. InviteToDuel registers
 * an invitation, which the invitee answers through AnswerInvitation or, for a resident, a delayed
 * callback. Both routes take the invitation out of Invitations before TryAcceptInvitation checks
 * the players again and hands a new Duel to PrepareDuel. From then on the duels list decides who
 * is in a duel, so withdrawing, leaving and the occupation check all look there.
 */
using DefProto;
using Tables;
using CancelType = DefProto.Invite.Types.CancelType;

namespace Server;

/// <summary>Lets players in the park challenge each other to duels.</summary>
public sealed partial class Duels(ParkServer server) : Feature(server), IOccupation
{
    private static readonly Refusal PlayerBusy = new("OBE-311", "the player is on a ride, or fights already");
    private static readonly Refusal NotInvited = new("OBE-312", "the invitation does not stand any more");

    /// <summary>
    /// Counts invitations. A duel takes over its invitation's id, so ids start at 1 and never
    /// collide with the 0 that FindDuel treats as any duel.
    /// </summary>
    private long lastId;

    private Invitations Invitations => Server.Get<Invitations>();

    private TableGlobalConfig Config => Server.Tables.Get<TableGlobalConfig>()!.Rows[0];

    [Route("room.duel.invite")]
    public Answer<SCDuelInvite> InviteToDuel(Player player, Scene scene, CSDuelInvite request)
    {
        // The resident check comes last because TryMakeResidentAvailable may change what the
        // resident is doing, which must not happen if an earlier condition already refuses the
        // invitation.
        if (scene.Type != "park"
            || scene.Find(request.InviteUid) is not { } invitee
            || invitee == player
            || Server.Get<Facilities>().IsBusy(scene, player)
            || (invitee is Resident invitedResident
                ? !Server.Get<Residents>().TryMakeResidentAvailable(player, invitedResident)
                : Server.Get<Facilities>().IsBusy(scene, invitee)))
            return PlayerBusy;
        var time = TimeSpan.FromSeconds(Config.DuelInviteDuration);
        // The client gets an absolute time in milliseconds: a duration of 20 seconds gives the
        // current clock value plus 20000.
        var timeOut = Server.Clock.Milliseconds + (long)time.TotalMilliseconds;
        var invitation = new DuelInvitation(++lastId, scene, player, invitee, timeOut);
        if (Invitations.RequestInvitation(invitation, time) is { } refusal) return refusal;
        invitation.NotifyInvitee();
        if (invitee is Resident resident)
        {
            Server.Get<Residents>().AnswerAfterMoment(resident, player, () =>
            {
                // The invitation may have been withdrawn or have run out during the delay, so the
                // resident accepts only if it could still be removed.
                if (Invitations.FindAndRemove<DuelInvitation>(asked => asked == invitation) is not null) TryAcceptInvitation(invitation);
            });
        }
        return new SCDuelInvite { Id = invitation.Id, GameId = invitation.Id, TimeOut = timeOut };
    }

    /// <summary>Withdraws a player's invitation to a duel. If the invitee has just accepted, the duel is called off.</summary>
    [Route("room.duel.inviteCancel")]
    public SCDuelInviteCancel WithdrawInvitation(Player player, Scene scene, CSDuelInviteCancel request)
    {
        Invitations.End(
            other => other is DuelInvitation invitation && invitation.Id == request.Id && invitation.From == player,
            InvitationEnd.Withdrawn,
            player);
        // Once the duel has begun, a late withdrawal changes nothing here, and the player has to
        // surrender instead.
        if (FindDuel(player, request.Id) is { HasBegun: false } duel && duel.First.Player == player)
            CallOffAfterPlayerLeft(duel, player, "对方取消了邀请");
        return new SCDuelInviteCancel();
    }

    [Route("room.duel.inviteReply")]
    public Answer<SCDuelInviteReply> AnswerInvitation(Player player, Scene scene, CSDuelInviteReply request)
    {
        var asked = Invitations.FindAndRemove<DuelInvitation>(invitation => invitation.Id == request.Id && invitation.To == player);
        // Declining an invitation that has already ended is not an error.
        if (asked is null) return request.IsAgree ? NotInvited : new SCDuelInviteReply();
        if (request.IsAgree) return TryAcceptInvitation(asked) ? new SCDuelInviteReply() : NotInvited;
        Invitations.Decline(asked);
        return new SCDuelInviteReply();
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        // A duel that has begun counts as a win for the opponent, while one still in preparation
        // is just called off.
        if (FindDuel(player) is { } duel) GiveUp(duel, player, hasLeft: true);
        // The timer that would end the punishment later finds no entry and does nothing.
        transformedLosers.Remove(player);
    }

    /// <summary>Returns whether a player is in a duel or about to begin one.</summary>
    public bool IsInDuel(Player player) => FindDuel(player) is not null;

    internal override IEnumerable<Player> GetFellowPlayers(Player player) => FindDuel(player)?.Duellists.Select(one => one.Player) ?? [];

    /// <summary>
    /// Nobody has to clear this occupation: it lapses once the duel is out of the list.
    /// </summary>
    bool IOccupation.Occupies(Resident resident) => IsInDuel(resident);

    private bool TryAcceptInvitation(DuelInvitation invitation)
    {
        var (scene, inviter, invitee) = (invitation.Scene!, invitation.From, invitation.To);
        var rides = Server.Get<Facilities>();
        // Either player may have become busy between the invitation and the answer.
        if (rides.IsBusy(scene, inviter) || rides.IsBusy(scene, invitee))
        {
            invitation.NotifyInviter(isAgreed: false, CancelType.CtisPlaying);
            return false;
        }
        // Tell the inviter before ending other invitations, so that their client doesn't report those as cancelled.
        invitation.NotifyInviter(isAgreed: true);
        Invitations.EndCounterInvitation(invitation);
        Invitations.EndSceneInvitations(inviter, InvitationEnd.Busy);
        Invitations.EndSceneInvitations(invitee, InvitationEnd.AcceptedOther);
        foreach (var resident in new[] { inviter, invitee }.OfType<Resident>()) resident.Occupation = this;
        PrepareDuel(new Duel(invitation.Id, scene, inviter, invitee));
        return true;
    }
}
