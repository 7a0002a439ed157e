using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server;

/// <summary>
/// Lets players in a mini-game's lobby invite others. It tracks who has been invited, who has accepted and is on the way, and who has
/// postponed the answer.
/// </summary>
public sealed class LobbyInvitations : Feature
{
    private static readonly TimeSpan ReservationTime = TimeSpan.FromMinutes(2);

    /// <summary>How long the next round waits for a player who is still deciding about an invitation.</summary>
    private static readonly TimeSpan ThinkingTime = TimeSpan.FromSeconds(20);
    private static readonly Refusal Unavailable = new("OBE-030", "the player can't come now");
    private static readonly Refusal Full = new("OBE-100003", "slot is full", "这里已经坐满了");

    /// <summary>
    /// Players who have accepted an invitation and are on their way, by uid. IsAlong means that they follow the inviter from their last
    /// lobby to another game.
    /// </summary>
    private readonly Dictionary<long, (Lobby House, Player Host, bool IsAlong)> arriving = [];

    public LobbyInvitations(ParkServer server) : base(server) => server.Clock.Every(
        TimeSpan.FromSeconds(1), () =>
            Invitations.GetOpen<LobbyInvitation>().Where(invitation => invitation is { IsDelivered: false, IsOpen: true }),
            DeliverWhenAvailable);

    private Invitations Invitations => Server.Get<Invitations>();

    /// <summary>
    /// Lists the players and befriended residents whom a player can invite to their lobby. Friends and recent teammates come first, and
    /// busy players are marked.
    /// </summary>
    [Route("house.guest.list")]
    public SCHouseGuestList ListPlayersToInvite(Player player, CSHouseGuestList request)
    {
        var blocked = Server.Get<PlayerInteractions>().FindBlockedOrBlocking(player);
        var own = Server.Get<Lobbies>().Find(player);
        var (relationships, lasting) = (
            Server.Get<Relationships>().RelationshipsOf(player), Server.Get<Relationships>().LastingRelationshipsOf(player));
        var reply = new SCHouseGuestList();
        var others = Server.Players.Concat(Server.Get<Residents>().All.Where(resident => lasting(resident) > Relationship.None))
            .Where(other => other != player && !blocked.Contains(other.Uid));
        foreach (var other in others.OrderByDescending(other => relationships(other) > Relationship.None)
            .ThenByDescending(other => CanBeInvited(other, player))
            .ThenByDescending(relationships))
        {
            var lobby = other is Resident ? Server.Get<Lobbies>().FindLobbyBySeat(other) : Server.Get<Lobbies>().Find(other);
            if (lobby is not null && lobby == own) continue;
            reply.Guests.Add(Lobby.Describe(other));
            if (HasInvited(player, other)) reply.Asked.Add(other.Uid);
            if (!CanBeInvited(other, player)) reply.Busy[other.Uid] = (long)(lobby?.Game.Kind ?? 0);
        }
        return reply;
    }

    /// <summary>Invites another player or a resident to the lobby of the player who sends the request.</summary>
    [Route("house.guest.invite")]
    public Answer<SCHouseGuestInvite> Invite(Player player, CSHouseGuestInvite request)
    {
        var refusal = InviteToLobby(player, request.PlayerUid);
        return refusal is null || refusal == Unavailable ? new SCHouseGuestInvite { IsInvited = refusal is null } : refusal;
    }

    /// <summary>
    /// Handles the answer to an invitation. If the invitee accepts, the reply tells them whether there is still a free seat.
    /// </summary>
    [Route("house.guest.answer")]
    public SCHouseGuestAnswer AnswerInvitation(Player player, CSHouseGuestAnswer request)
    {
        var asked = Invitations.Find<LobbyInvitation>(
            invitation => invitation.To == player && invitation.From.Uid == request.InviterUid);
        if (!request.IsAgree)
        {
            if (asked is null) return new SCHouseGuestAnswer();
            if (request.Watches) Invitations.Decline(asked);
            else
            {
                Invitations.Postpone(asked);
                asked.Postpone();
            }
            return new SCHouseGuestAnswer();
        }
        // If two players have invited each other, only the first one to accept goes to the other's lobby. The second one is told to stay.
        if (asked is null)
        {
            var isComing = arriving.GetValueOrDefault(request.InviterUid).Host == player;
            return new SCHouseGuestAnswer { Place = isComing ? Place.WithYou : Place.Gone };
        }
        var lobby = LobbyOf(asked.From);
        var place = GetAvailability(asked, lobby, request.Watches);
        if (place is Place.Watch or Place.Full && Server.Get<Lobbies>().MoveToOwnLobby(asked.From, player, isInvited: true) is { } table)
            (place, lobby) = (Place.Free, table);
        // Keep the invitation while the invitee decides whether to watch. Also keep one that hasn't been delivered yet, because the inviter
        // is still on the way to the next game.
        if (place is Place.Watch or Place.WatchRound || (place == Place.Gone && !asked.IsDelivered))
            return new SCHouseGuestAnswer { Place = place };
        Invitations.FindAndRemove<LobbyInvitation>(question => question == asked);
        if (place == Place.Free)
        {
            arriving[player.Uid] = (lobby!, asked.From, asked.IsToNextGame);
            // Release the reserved seat if the invitee doesn't arrive in time.
            Server.Clock.After(ReservationTime, () =>
            {
                if (arriving.GetValueOrDefault(player.Uid).House == lobby) arriving.Remove(player.Uid);
            });
            // If both players have invited each other, end the other invitation. Otherwise, they would swap lobbies.
            Invitations.EndCounterInvitation(asked);
            Invitations.AcceptInvitation(asked, other => LobbyOf(other.From) == lobby);
        }
        return new SCHouseGuestAnswer { Place = place };
    }

    public override void OnLogout(Player player) => arriving.Remove(player.Uid);

    /// <summary>Withdraws invitations to a player's next game if the player has returned to the park instead.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.IsPublic)
            Invitations.End(invitation => invitation is LobbyInvitation { IsDelivered: false } && invitation.From == player,
                InvitationEnd.Withdrawn, player);
    }

    /// <summary>
    /// Invites a player's party to the next game that the player has chosen. Players who haven't answered an earlier invitation are
    /// invited, too.
    /// </summary>
    internal void InvitePartyToNextGame(Player player, Lobby currentLobby, GameType nextGame)
    {
        // Players who are following an invitation themselves don't invite their party.
        if (arriving.ContainsKey(player.Uid) || Server.Get<Lobbies>().Find(nextGame) is not { } game) return;
        var openInvitations = Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => invitation.From == player && invitation is { IsDelivered: true, IsOpen: true }
                && (invitation.IsToNextGame || IsOpenFromAcquaintance(invitation)));
        var party = currentLobby.Members.Concat(Server.Get<Lobbies>().FindPartyElsewhere(currentLobby));
        foreach (var friend in party.Concat(openInvitations.Select(invitation => invitation.To)).Where(friend => friend != player)
            .Distinct()
            .OrderByDescending(Server.Get<Relationships>().RelationshipsOf(player)).ToList())
            AddInvitation(new LobbyInvitation(player, friend, game, Server.Clock.Now, isToNextGame: true));
    }

    /// <summary>Returns whether a player has a recent, unanswered invitation from someone they know.</summary>
    internal bool HasPendingInvitation(Player player) => Invitations.Has<LobbyInvitation>(
        invitation => invitation.To == player && IsOpenFromAcquaintance(invitation) && Server.Clock.Now - invitation.Since < ThinkingTime);

    /// <summary>Returns whether a player has postponed an invitation, and the inviter is still waiting in the lobby.</summary>
    internal bool HasPostponedInvitation(Player player) => Invitations.Has<LobbyInvitation>(
        invitation => invitation.To == player && invitation is { IsPostponed: true, IsExpired: false }
            && LobbyOf(invitation.From) is { Phase: Phase.Ready } lobby && lobby.Game == invitation.Game);

    /// <summary>Stops reserving seats for a player who has postponed invitations, because they play another round first.</summary>
    internal void ExpirePostponedInvitations(Player player)
    {
        foreach (var invitation in Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => invitation.To == player && invitation.IsPostponed)) invitation.Expire();
    }

    /// <summary>Returns whether two players are each waiting for an invitee whom the other hasn't invited.</summary>
    internal bool HaveInvitedDifferentPlayers(Player one, Player other)
    {
        var (ones, others) = (FindInvitees(one).ToList(), FindInvitees(other).ToList());
        return ones.Except(others).Any() && others.Except(ones).Any();
    }

    /// <summary>
    /// Returns the lobby to which a player has been invited, or null if there is none that they can join. If all seats are taken, the
    /// player watches.
    /// </summary>
    /// <param name="isReturning">Whether the player returns to their party after a game. If so, they haven't opened the game to accept an
    /// invitation.</param>
    internal Lobby? FindInvitingLobby(Player player, MiniGame game, bool isReturning)
    {
        if (!isReturning && !arriving.ContainsKey(player.Uid)) AutoAcceptInvitation(player, game);
        if (!arriving.Remove(player.Uid, out var arrival)
            || arrival.House.Game != game
            || arrival.House.Members.Count == 0
            || (arrival.House.Phase != Phase.Ready && !game.CanBeWatched))
            return null;
        return (arrival is { IsAlong: true, House.FreeSeatCount: 0 } ? Server.Get<Lobbies>().MoveToOwnLobby(arrival.Host, player) : null)
            ?? arrival.House;
    }

    /// <summary>Redirects invitees who are on their way to a lobby to another one, because their inviters have moved there.</summary>
    internal void RedirectInvitees(Lobby oldLobby, Lobby newLobby)
    {
        foreach (var (uid, arrival) in arriving.ToList())
            if (arrival.House == oldLobby && newLobby.Members.Contains(arrival.Host)) arriving[uid] = arrival with { House = newLobby };
    }

    /// <summary>
    /// Returns how many other players have been invited to a lobby or are on their way there. A seat is reserved for each of them.
    /// </summary>
    internal int CountInvitees(Lobby lobby, Player except) =>
        Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => !invitation.IsExpired && LobbyOf(invitation.From) == lobby && HasSeat(invitation.From, lobby))
            .Select(invitation => invitation.To.Uid).Concat(FindArrivingUids(lobby))
            .Distinct().Count(uid => uid != except.Uid);

    /// <summary>Returns the players who haven't answered an invitation from a certain player yet.</summary>
    internal IEnumerable<Player> FindInvitees(Player inviter) =>
        Invitations.GetOpen<LobbyInvitation>().Where(invitation => invitation.From == inviter
            && invitation is { IsDelivered: true, IsOpen: true }).Select(invitation => invitation.To);

    /// <summary>
    /// Accepts an invitation automatically when the invitee opens the game. It must come from a friend, or have been postponed in the last
    /// two minutes. If the round has started, the invitee watches.
    /// </summary>
    private void AutoAcceptInvitation(Player player, MiniGame game)
    {
        if (Invitations.Find<LobbyInvitation>(
            invitation => invitation.To == player
                && invitation.Game == game
                && (invitation is { IsPostponed: true, IsExpired: false }
                    || (invitation.IsPostponed || invitation.IsOpen)
                        && Server.Get<Relationships>().GetRelationship(invitation.To, invitation.From) >= Relationship.Friends)
                && LobbyOf(invitation.From) is { } lobby
                && Server.Get<Lobbies>().MayShareLobby(player, lobby)) is not { } invitation)
            return;
        // Strengthen the relationship even if there is no free seat. Otherwise, the player wouldn't be told why they can't sit with the
        // inviter.
        Server.Get<Relationships>().Strengthen(invitation.From.Uid, player.Uid, Relationship.Invited);
        var yes = new CSHouseGuestAnswer { InviterUid = invitation.From.Uid, IsAgree = true };
        if (AnswerInvitation(player, yes).Place != Place.WatchRound) return;
        yes.Watches = true;
        AnswerInvitation(player, yes);
    }

    /// <summary>Returns whether an invitation is unanswered and comes from someone the invitee knows.</summary>
    private bool IsOpenFromAcquaintance(LobbyInvitation invitation) =>
        invitation.IsOpen && Server.Get<Relationships>().GetRelationship(invitation.To, invitation.From) > Relationship.None;

    /// <summary>Invites a player to the inviter's lobby, or seats a resident there at once.</summary>
    /// <returns>Why it isn't possible, or null if the invitation has been sent.</returns>
    private Refusal? InviteToLobby(Player inviter, long inviteeUid)
    {
        // Spectators can't invite others, because an invitation reserves a seat.
        if (Server.Get<Lobbies>().Find(inviter) is not { } lobby
            || lobby.SeatOf(inviter) is null
            || Server.Get<PlayerInteractions>().FindPlayerOrResident(inviteeUid) is not { } invitee
            || invitee == inviter)
            return Unavailable;
        if (invitee is Resident resident)
            return !Server.Get<Relationships>().AreFriends(inviter, resident) || !CanBeInvited(resident, inviter)
                ? Unavailable : lobby.SeatResident(resident)
                ? null : Full;
        // The invitee has already accepted and is on their way.
        if (arriving.GetValueOrDefault(invitee.Uid).House == lobby) return null;
        if (!CanBeInvited(invitee, inviter)) return Unavailable;
        if (HasInvited(inviter, invitee)) return null;
        var invitation = new LobbyInvitation(inviter, invitee, lobby.Game, Server.Clock.Now);
        if (AddInvitation(invitation) is { } refusal) return refusal;
        invitation.Deliver(Server.Clock.Now);
        return null;
    }

    private Refusal? AddInvitation(LobbyInvitation invitation)
    {
        if (Invitations.Ask(invitation, SceneInvitation.Lifetime) is { } refusal) return refusal;
        Server.Clock.After(ReservationTime, () =>
        {
            if (Invitations.Has<LobbyInvitation>(asked => asked == invitation)) invitation.Expire();
        });
        return null;
    }

    /// <summary>Delivers an invitation to the next game as soon as the inviter has arrived there and the invitee isn't playing.</summary>
    private void DeliverWhenAvailable(LobbyInvitation invitation)
    {
        if (Server.Get<Lobbies>().Find(invitation.From) is not { } lobby || lobby.Game != invitation.Game) return;
        if (lobby.Members.Contains(invitation.To)) Invitations.FindAndRemove<LobbyInvitation>(asked => asked == invitation);
        // If the two players have invited each other, deliver only one of the invitations.
        else if (CanBeInvited(invitation.To, invitation.From) && !HasInvited(invitation.To, invitation.From))
            invitation.Deliver(Server.Clock.Now);
    }

    /// <summary>Returns whether an invitee can play in the inviter's lobby, can only watch, or is too late.</summary>
    private Place GetAvailability(LobbyInvitation invitation, Lobby? lobby, bool acceptsWatching)
    {
        if (lobby is null || lobby.Game != invitation.Game) return Place.Gone;
        if (lobby.Phase != Phase.Ready) return !lobby.Game.CanBeWatched ? Place.Playing : acceptsWatching ? Place.Free : Place.WatchRound;
        if (lobby.FreeSeatCount > FindArrivingUids(lobby).Count(uid => uid != invitation.To.Uid)) return Place.Free;
        if (!lobby.Game.CanBeWatched) return Place.Full;
        return acceptsWatching || invitation.IsToNextGame ? Place.Free : Place.Watch;
    }

    /// <summary>Returns the uids of players who are on their way to a lobby because someone with a seat there has invited them.</summary>
    private IEnumerable<long> FindArrivingUids(Lobby lobby) =>
        arriving.Where(guest => guest.Value.House == lobby && HasSeat(guest.Value.Host, lobby)).Select(guest => guest.Key);

    /// <summary>Returns the lobby to which a player is on their way, or else the one they are in.</summary>
    private Lobby? LobbyOf(Player player) => arriving.GetValueOrDefault(player.Uid).House ?? Server.Get<Lobbies>().Find(player);

    private bool HasSeat(Player player, Lobby lobby) =>
        lobby.SeatOf(player) is not null || arriving.GetValueOrDefault(player.Uid).House == lobby;

    private bool HasInvited(Player inviter, Player invitee) =>
        Invitations.Has<LobbyInvitation>(
            invitation => invitation.From == inviter && invitation.To == invitee && invitation is { IsDelivered: true, IsOpen: true });

    /// <summary>
    /// Returns whether someone can accept an invitation now. Players can do so in the park, in a lobby, and while they look at a result.
    /// </summary>
    private bool CanBeInvited(Player invitee, Player inviter) =>
        invitee is Resident resident ? Server.Get<Residents>().IsAvailable(resident, inviter)
        : Server.Get<Lobbies>().Find(invitee) is { } lobby ? lobby.Phase is Phase.Ready or Phase.Settlement
        : invitee.Scene is { IsPublic: true };
}
