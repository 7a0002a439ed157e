using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server;

/// <summary>Lets players in a mini-game's lobby invite others, and reserves seats for the invitees.</summary>
public sealed class LobbyInvitations : Feature
{
    private static readonly TimeSpan ReservationTime = TimeSpan.FromMinutes(2);

    /// <summary>How long the next round waits for a player who hasn't answered an invitation yet.</summary>
    private static readonly TimeSpan ThinkingTime = TimeSpan.FromSeconds(20);

    private static readonly Refusal Unavailable = new("OBE-030", "the player can't come now");
    private static readonly Refusal Full = new("OBE-100003", "slot is full", "这里已经坐满了");

    /// <summary>
    /// Players who have accepted an invitation and are on their way to a lobby, by uid. IsAlong is true if they follow the inviter to
    /// another mini-game.
    /// </summary>
    private readonly Dictionary<long, (Lobby House, Player Host, bool IsAlong)> arriving = [];

    public LobbyInvitations(ParkServer server) : base(server) => server.Clock.RunEvery(
        TimeSpan.FromSeconds(1), () =>
            Invitations.GetOpen<LobbyInvitation>().Where(invitation => invitation is { IsDelivered: false, IsOpen: true }),
            DeliverWhenAvailable);

    private Invitations Invitations => Server.Get<Invitations>();

    /// <summary>Lists the players and resident friends whom a player could invite. Friends and recent teammates come first.</summary>
    [Route("house.guest.list")]
    public SCHouseGuestList ListPlayersToInvite(Player player, CSHouseGuestList request)
    {
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        var own = Server.Get<Lobbies>().Find(player);
        var (relationships, lasting) = (
            Server.Get<Relationships>().GetRelationshipLookup(player), Server.Get<Relationships>().GetLastingRelationshipLookup(player));
        var reply = new SCHouseGuestList();
        var others = Server.Players.Concat(Server.Get<Residents>().All.Where(resident => lasting(resident) > Relationship.None))
            .Where(other => other != player && !blocked.Contains(other.Uid));
        foreach (var other in others.OrderByDescending(other => relationships(other) > Relationship.None)
            .ThenByDescending(other => CanBeInvited(other, player))
            .ThenByDescending(relationships))
        {
            var lobby = other is Resident ? Server.Get<Lobbies>().FindLobbyBySeat(other) : Server.Get<Lobbies>().Find(other);
            if (lobby is not null && lobby == own) continue;
            reply.Guests.Add(Lobby.ToMessage(other));
            if (HasInvited(player, other)) reply.Asked.Add(other.Uid);
            if (!CanBeInvited(other, player)) reply.Busy[other.Uid] = (long)(lobby?.Game.Kind ?? 0);
        }
        return reply;
    }

    /// <summary>Invites a player or a resident to the sender's lobby.</summary>
    [Route("house.guest.invite")]
    public Answer<SCHouseGuestInvite> InvitePlayer(Player player, CSHouseGuestInvite request)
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
        // The invitation no longer exists. If the inviter is already on the way to this player, tell the player to wait.
        if (asked is null)
        {
            var isComing = arriving.GetValueOrDefault(request.InviterUid).Host == player;
            return new SCHouseGuestAnswer { Place = isComing ? Place.WithYou : Place.Gone };
        }
        var lobby = FindTargetLobby(asked.From);
        var place = GetPlaceForInvitee(asked, lobby, request.Watches);
        if (place is Place.Watch or Place.Full && Server.Get<Lobbies>().MoveToNewLobby(asked.From, player, isInvited: true) is { } table)
            (place, lobby) = (Place.Free, table);
        // Keep the invitation while the invitee decides whether to watch, or while the inviter is on the way to the new lobby.
        if (place is Place.Watch or Place.WatchRound || (place == Place.Gone && !asked.IsDelivered))
            return new SCHouseGuestAnswer { Place = place };
        Invitations.FindAndRemove<LobbyInvitation>(question => question == asked);
        if (place == Place.Free)
        {
            arriving[player.Uid] = (lobby!, asked.From, asked.IsToNextGame);
            // Release the reserved seat if the invitee doesn't arrive in time.
            Server.Clock.RunAfter(ReservationTime, () =>
            {
                if (arriving.GetValueOrDefault(player.Uid).House == lobby) arriving.Remove(player.Uid);
            });
            // Cancel any invitation from the invitee to the inviter. Otherwise, the two could swap lobbies.
            Invitations.EndCounterInvitation(asked);
            Invitations.AcceptInvitation(asked, other => FindTargetLobby(other.From) == lobby);
        }
        return new SCHouseGuestAnswer { Place = place };
    }

    public override void OnLogout(Player player) => arriving.Remove(player.Uid);

    /// <summary>Withdraws invitations to a player's next mini-game if the player returns to the park instead.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.IsPublic)
            Invitations.End(invitation => invitation is LobbyInvitation { IsDelivered: false } && invitation.From == player,
                InvitationEnd.Withdrawn, player);
    }

    /// <summary>
    /// Invites a player's party to follow them to another mini-game. Invitees who haven't answered yet are invited there, too.
    /// </summary>
    internal void InvitePartyToNextGame(Player player, Lobby currentLobby, GameType nextGame)
    {
        // Players who follow an invitation to another mini-game don't invite others.
        if (arriving.ContainsKey(player.Uid) || Server.Get<Lobbies>().Find(nextGame) is not { } game) return;
        var openInvitations = Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => invitation.From == player && invitation is { IsDelivered: true, IsOpen: true }
                && (invitation.IsToNextGame || IsUnansweredFromAcquaintance(invitation)));
        var party = currentLobby.Members.Concat(Server.Get<Lobbies>().FindPartyMembersElsewhere(currentLobby));
        foreach (var friend in party.Concat(openInvitations.Select(invitation => invitation.To)).Where(friend => friend != player)
            .Distinct()
            .OrderByDescending(Server.Get<Relationships>().GetRelationshipLookup(player)).ToList())
            AddInvitation(new LobbyInvitation(
                player, friend, game, Server.Clock.Now, isToNextGame: true,
                isFromSameTable: currentLobby.FindSeat(player) is not null && currentLobby.Members.Contains(friend)));
    }

    /// <summary>
    /// Returns whether a player has a recent, unanswered invitation from someone they know. Before it's delivered, it only counts if the two
    /// have just played together. Otherwise, others could hold up the next round without being seen.
    /// </summary>
    internal bool HasPendingInvitation(Player player) => Invitations.Has<LobbyInvitation>(
        invitation =>
            invitation.To == player && IsUnansweredFromAcquaintance(invitation)
                && (invitation.IsDelivered || invitation.IsFromSameTable)
                && Server.Clock.Now - invitation.Since < ThinkingTime);

    /// <summary>Returns whether a player has postponed an invitation, and the inviter is still waiting in the lobby.</summary>
    internal bool HasPostponedInvitation(Player player) => Invitations.Has<LobbyInvitation>(
        invitation => invitation.To == player && invitation is { IsPostponed: true, IsExpired: false }
            && FindTargetLobby(invitation.From) is { Phase: Phase.Ready } lobby && lobby.Game == invitation.Game);

    /// <summary>Releases the seats that are reserved for a player who has chosen to play another round first.</summary>
    internal void ExpirePostponedInvitations(Player player)
    {
        foreach (var invitation in Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => invitation.To == player && invitation.IsPostponed)) invitation.Expire();
    }

    /// <summary>Returns whether two players are waiting for answers from different invitees.</summary>
    internal bool AreWaitingForDifferentInvitees(Player one, Player other)
    {
        var (ones, others) = (FindUndecidedInvitees(one).ToList(), FindUndecidedInvitees(other).ToList());
        return ones.Except(others).Any() && others.Except(ones).Any();
    }

    /// <summary>Returns the lobby to which a player has been invited, or null if there is none that they can join.</summary>
    /// <param name="isReturning">Whether the player is returning to their party after a game. If so, no invitation is accepted
    /// automatically.</param>
    internal Lobby? FindInvitingLobby(Player player, MiniGame game, bool isReturning)
    {
        if (!isReturning && !arriving.ContainsKey(player.Uid)) AutoAcceptInvitation(player, game);
        if (!arriving.Remove(player.Uid, out var arrival) || arrival.House.Game != game) return null;
        var (lobby, inviter, isAlong) = arrival;
        var hasInviterLeft = FindTargetLobby(inviter)?.GetHomeLobby(inviter) != lobby;
        if (hasInviterLeft) Notices.ShowToast(player, $"{inviter.Name}已经不在那里了，你先在这里玩一局吧");
        if (lobby.Members.Count == 0 || (lobby.Phase != Phase.Ready && (hasInviterLeft || !game.CanBeWatched))) return null;
        if (lobby.Phase != Phase.Ready) lobby.ExplainInGame(player, $"{inviter.Name}那桌已经开始了，你先观战吧");
        return (isAlong && lobby.FreeSeatCount == 0 ? Server.Get<Lobbies>().MoveToNewLobby(inviter, player) : null) ?? lobby;
    }

    /// <summary>Redirects invitees who are on their way to the old lobby, because their inviters have moved to the new one.</summary>
    internal void RedirectInvitees(Lobby oldLobby, Lobby newLobby)
    {
        foreach (var (uid, arrival) in arriving.ToList())
            if (arrival.House == oldLobby && newLobby.Members.Contains(arrival.Host)) arriving[uid] = arrival with { House = newLobby };
    }

    /// <summary>Returns how many seats in a lobby are reserved for invitees other than a certain player.</summary>
    internal int CountInvitees(Lobby lobby, Player except) =>
        Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => !invitation.IsExpired && IsInOrOnTheWayTo(lobby, invitation.From)
                && HasSeatOrIsArriving(invitation.From, lobby))
            .Select(invitation => invitation.To.Uid).Concat(FindArrivingUids(lobby))
            .Distinct().Count(uid => uid != except.Uid);

    /// <summary>
    /// Returns the players who haven't answered an invitation from a certain player yet. Invitees who are already in the inviter's lobby
    /// don't count.
    /// </summary>
    internal IEnumerable<Player> FindUndecidedInvitees(Player inviter) =>
        Invitations.GetOpen<LobbyInvitation>().Where(invitation => invitation.From == inviter
            && invitation is { IsDelivered: true, IsOpen: true }
            && FindTargetLobby(invitation.To) != FindTargetLobby(inviter)).Select(invitation => invitation.To);

    /// <summary>
    /// Accepts an invitation automatically when the invitee opens the mini-game. It must come from a friend, or have been postponed
    /// recently.
    /// </summary>
    private void AutoAcceptInvitation(Player player, MiniGame game)
    {
        if (Invitations.Find<LobbyInvitation>(
            invitation => invitation.To == player
                && invitation.Game == game
                && (invitation is { IsPostponed: true, IsExpired: false }
                    || (invitation.IsPostponed || invitation.IsOpen)
                        && Server.Get<Relationships>().GetRelationship(invitation.To, invitation.From) >= Relationship.Friends)
                && FindTargetLobby(invitation.From) is { } lobby
                && Server.Get<Lobbies>().MayShareLobby(player, lobby)) is not { } invitation)
            return;
        // Strengthen the relationship first. Otherwise, the invitee isn't told why they can't join the inviter.
        Server.Get<Relationships>().StrengthenRelationship(invitation.From.Uid, player.Uid, Relationship.Invited);
        var yes = new CSHouseGuestAnswer { InviterUid = invitation.From.Uid, IsAgree = true };
        if (AnswerInvitation(player, yes).Place != Place.WatchRound) return;
        yes.Watches = true;
        AnswerInvitation(player, yes);
    }

    private bool IsUnansweredFromAcquaintance(LobbyInvitation invitation) =>
        invitation.IsOpen && Server.Get<Relationships>().GetRelationship(invitation.To, invitation.From) > Relationship.None;

    /// <summary>
    /// Invites a player to the inviter's lobby, or gives a resident a seat there at once. Returns why this fails, or null if it succeeds.
    /// </summary>
    internal Refusal? InviteToLobby(Player inviter, long inviteeUid)
    {
        // Only players with a seat can invite others.
        if (Server.Get<Lobbies>().Find(inviter) is not { } lobby
            || lobby.FindSeat(inviter) is null
            || Server.Get<PlayerInteractions>().FindPlayerOrResident(inviteeUid) is not { } invitee
            || invitee == inviter)
            return Unavailable;
        if (invitee is Resident resident)
            return !Server.Get<Relationships>().AreFriends(inviter, resident) || !CanBeInvited(resident, inviter)
                ? Unavailable : lobby.TrySeatResident(resident, inviter)
                ? null : Full;
        // The invitee is already here or on their way.
        if (FindTargetLobby(invitee) == lobby) return null;
        if (!CanBeInvited(invitee, inviter)) return Unavailable;
        if (HasInvited(inviter, invitee)) return null;
        var invitation = new LobbyInvitation(inviter, invitee, lobby.Game, Server.Clock.Now);
        if (AddInvitation(invitation) is { } refusal) return refusal;
        invitation.DeliverToInvitee(Server.Clock.Now);
        return null;
    }

    private Refusal? AddInvitation(LobbyInvitation invitation)
    {
        if (Invitations.RequestInvitation(invitation, SceneInvitation.Lifetime) is { } refusal) return refusal;
        Server.Clock.RunAfter(ReservationTime, () =>
        {
            if (Invitations.Has<LobbyInvitation>(asked => asked == invitation)) invitation.Expire();
        });
        return null;
    }

    /// <summary>Delivers an invitation once the inviter has reached the new lobby and the invitee isn't playing.</summary>
    private void DeliverWhenAvailable(LobbyInvitation invitation)
    {
        if (Server.Get<Lobbies>().Find(invitation.From) is not { } lobby || lobby.Game != invitation.Game) return;
        if (lobby.Members.Contains(invitation.To)) Invitations.FindAndRemove<LobbyInvitation>(asked => asked == invitation);
        // Don't deliver the invitation if the invitee has already invited the inviter.
        else if (CanBeInvited(invitation.To, invitation.From) && !HasInvited(invitation.To, invitation.From))
            invitation.DeliverToInvitee(Server.Clock.Now);
    }

    /// <summary>Returns whether an invitee can join the inviter's lobby, can only watch, or is too late.</summary>
    private Place GetPlaceForInvitee(LobbyInvitation invitation, Lobby? lobby, bool acceptsWatching)
    {
        if (lobby is null || lobby.Game != invitation.Game) return Place.Gone;
        if (lobby.Phase != Phase.Ready) return !lobby.Game.CanBeWatched ? Place.Playing : acceptsWatching ? Place.Free : Place.WatchRound;
        if (lobby.FreeSeatCount > FindArrivingUids(lobby).Count(uid => uid != invitation.To.Uid)) return Place.Free;
        if (!lobby.Game.CanBeWatched) return Place.Full;
        return acceptsWatching || invitation.IsToNextGame ? Place.Free : Place.Watch;
    }

    /// <summary>Returns the uids of invitees who are on their way to a lobby and have a reserved seat there.</summary>
    private IEnumerable<long> FindArrivingUids(Lobby lobby) =>
        arriving.Where(guest => guest.Value.House == lobby && HasSeatOrIsArriving(guest.Value.Host, lobby)).Select(guest => guest.Key);

    /// <summary>Returns the lobby that a player is on their way to, or else the one they are in.</summary>
    private Lobby? FindTargetLobby(Player player) => arriving.GetValueOrDefault(player.Uid).House ?? Server.Get<Lobbies>().Find(player);

    /// <summary>Does the same as <see cref="FindTargetLobby"/> for a single lobby, without searching all of them.</summary>
    private bool IsInOrOnTheWayTo(Lobby lobby, Player player) =>
        arriving.TryGetValue(player.Uid, out var arrival) ? arrival.House == lobby : lobby.Members.Contains(player);

    /// <summary>
    /// Returns whether a player has a seat in a lobby, or is on the way to their inviter there. If the inviter has left, the player no
    /// longer counts. Otherwise, players who keep inviting each other could reserve seats forever.
    /// </summary>
    private bool HasSeatOrIsArriving(Player player, Lobby lobby) =>
        lobby.FindSeat(player) is not null
            || (arriving.TryGetValue(player.Uid, out var arrival) && arrival.House == lobby && lobby.FindSeat(arrival.Host) is not null);

    private bool HasInvited(Player inviter, Player invitee) =>
        Invitations.Has<LobbyInvitation>(
            invitation => invitation.From == inviter && invitation.To == invitee && invitation is { IsDelivered: true, IsOpen: true });

    /// <summary>Returns whether someone can accept an invitation now. Players can't while they are playing a round.</summary>
    private bool CanBeInvited(Player invitee, Player inviter) =>
        invitee is Resident resident ? Server.Get<Residents>().IsAvailable(resident, inviter)
        : Server.Get<Lobbies>().Find(invitee) is { } lobby ? lobby.Phase is Phase.Ready or Phase.Settlement
        : invitee.Scene is { IsPublic: true };
}
