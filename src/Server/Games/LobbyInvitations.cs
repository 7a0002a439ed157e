using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server;

/// <summary>
/// Players in a mini-game's lobby ask others in, from the park or from another lobby. Here it is known who is wanted where: who has been
/// called, who comes, and who has said "not yet".
/// </summary>
public sealed class LobbyInvitations : Feature
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(2);

    /// <summary>How long the next round waits for a player who is still deciding about an invitation.</summary>
    private static readonly TimeSpan ThinkingTime = TimeSpan.FromSeconds(20);
    private static readonly Refusal Away = new("OBE-030", "the player can't come now");
    private static readonly Refusal Full = new("OBE-100003", "slot is full", "这里已经坐满了");

    /// <summary>By the guest's uid: the lobby to which they are on their way, who has called them there, and whether from beside them.</summary>
    private readonly Dictionary<long, (Lobby House, Player Host, bool IsAlong)> arriving = [];

    public LobbyInvitations(ParkServer server) : base(server) => server.Clock.Every(
        TimeSpan.FromSeconds(1), () =>
            Invitations.GetOpen<LobbyInvitation>().Where(invitation => invitation is { IsDelivered: false, IsOpen: true }), Reach);

    private Invitations Invitations => Server.Get<Invitations>();

    /// <summary>
    /// Everybody who is not blocked, and the player's friends among those who live here; those who can't come now with what they do. Who
    /// belongs to the player comes first.
    /// </summary>
    [Route("house.guest.list")]
    public SCHouseGuestList List(Player player, CSHouseGuestList request)
    {
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(player);
        var own = Server.Get<Lobbies>().Find(player);
        var (relationships, lasting) = (
            Server.Get<Relationships>().RelationshipsOf(player), Server.Get<Relationships>().LastingTiesOf(player));
        var reply = new SCHouseGuestList();
        var others = Server.Players.Concat(Server.Get<Residents>().All.Where(resident => lasting(resident) > Relationship.None))
            .Where(other => other != player && !blocked.Contains(other.Uid));
        foreach (var other in others.OrderByDescending(other => relationships(other) > Relationship.None)
            .ThenByDescending(other => CanBeInvited(other, player))
            .ThenByDescending(relationships))
        {
            var lobby = other is Resident ? Server.Get<Lobbies>().FindSeated(other) : Server.Get<Lobbies>().Find(other);
            if (lobby is not null && lobby == own) continue;
            reply.Guests.Add(Lobby.Describe(other));
            if (IsAsked(player, other)) reply.Asked.Add(other.Uid);
            if (!CanBeInvited(other, player)) reply.Busy[other.Uid] = (long)(lobby?.Game.Kind ?? 0);
        }
        return reply;
    }

    /// <summary>Asks somebody into the player's lobby.</summary>
    [Route("house.guest.invite")]
    public Answer<SCHouseGuestInvite> Invite(Player player, CSHouseGuestInvite request)
    {
        var refusal = Call(player, request.PlayerUid);
        return refusal is null || refusal == Away ? new SCHouseGuestInvite { IsInvited = refusal is null } : refusal;
    }

    /// <summary>
    /// Handles the answer to an invitation. If the invitee accepts, the reply tells them whether there is still a free seat.
    /// </summary>
    [Route("house.guest.answer")]
    public SCHouseGuestAnswer Answer(Player player, CSHouseGuestAnswer request)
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
        // Of two who say yes to each other at once, the first one comes.
        if (asked is null)
        {
            var isComing = arriving.GetValueOrDefault(request.InviterUid).Host == player;
            return new SCHouseGuestAnswer { Place = isComing ? Place.WithYou : Place.Gone };
        }
        var lobby = LobbyOf(asked.From);
        var place = FindPlace(asked, lobby, request.Watches);
        if (place is Place.Watch or Place.Full && Server.Get<Lobbies>().MoveToOwnLobby(asked.From, player, isCalled: true) is { } table)
            (place, lobby) = (Place.Free, table);
        // Until they have said whether they would watch, the question stands; and whoever has gone on meanwhile asks them from there.
        if (place is Place.Watch or Place.WatchRound || (place == Place.Gone && !asked.IsDelivered))
            return new SCHouseGuestAnswer { Place = place };
        Invitations.Take<LobbyInvitation>(question => question == asked);
        if (place == Place.Free)
        {
            arriving[player.Uid] = (lobby!, asked.From, asked.IsToNextGame);
            // Release the reserved seat if the invitee doesn't arrive in time.
            Server.Clock.After(Patience, () =>
            {
                if (arriving.GetValueOrDefault(player.Uid).House == lobby) arriving.Remove(player.Uid);
            });
            // Two who have asked each other would change places.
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

    /// <summary>The player goes on to another game: those who are with them, or are about to come, will be asked along from there.</summary>
    internal void InvitePartyToNextGame(Player player, Lobby from, GameType to)
    {
        // Players who are following an invitation themselves don't invite their party.
        if (arriving.ContainsKey(player.Uid) || Server.Get<Lobbies>().Find(to) is not { } game) return;
        var called = Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => invitation.From == player && invitation is { IsDelivered: true, IsOpen: true }
                && (invitation.IsToNextGame || IsWaiting(invitation)));
        var party = from.Members.Concat(Server.Get<Lobbies>().FindPartyElsewhere(from));
        foreach (var friend in party.Concat(called.Select(invitation => invitation.To)).Where(friend => friend != player).Distinct()
            .OrderByDescending(Server.Get<Relationships>().RelationshipsOf(player)).ToList())
            Ask(new LobbyInvitation(player, friend, game, Server.Clock.Now, isAlong: true));
    }

    /// <summary>Somebody to whom the player belongs has gone on to another game, and they have a moment to say whether they come.</summary>
    internal bool HasPendingInvitation(Player player) => Invitations.Has<LobbyInvitation>(
        invitation => invitation.To == player && IsWaiting(invitation) && Server.Clock.Now - invitation.Since < ThinkingTime);

    /// <summary>The player has said that they come in a moment, and the friend still waits for them.</summary>
    internal bool HasPostponedInvitation(Player player) => Invitations.Has<LobbyInvitation>(
        invitation => invitation.To == player && invitation is { IsPostponed: true, IsExpired: false }
            && LobbyOf(invitation.From) is { Phase: Phase.Ready } lobby && lobby.Game == invitation.Game);

    /// <summary>The player plays another round before they come: no seat is kept for them until then.</summary>
    internal void ExpirePostponedInvitations(Player player)
    {
        foreach (var invitation in Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => invitation.To == player && invitation.IsPostponed)) invitation.Expire();
    }

    /// <summary>Whether each of the two waits for an invitee whom the other has not invited.</summary>
    internal bool HaveInvitedDifferentPlayers(Player one, Player other)
    {
        var (ones, others) = (FindInvitees(one).ToList(), FindInvitees(other).ToList());
        return ones.Except(others).Any() && others.Except(ones).Any();
    }

    /// <summary>The lobby of that game to which a player was asked. If somebody was quicker, they watch.</summary>
    /// <param name="isBack">Whether the player comes back to their party. They have not opened the game to follow an invitation then.</param>
    internal Lobby? TakeInvitingLobby(Player player, MiniGame game, bool isBack)
    {
        if (!isBack && !arriving.ContainsKey(player.Uid)) AcceptInvitation(player, game);
        if (!arriving.Remove(player.Uid, out var way)
            || way.House.Game != game
            || way.House.Members.Count == 0
            || (way.House.Phase != Phase.Ready && !game.CanBeWatched))
            return null;
        return (way is { IsAlong: true, House.FreeSeatCount: 0 } ? Server.Get<Lobbies>().MoveToOwnLobby(way.Host, player) : null)
            ?? way.House;
    }

    /// <summary>Some have gone on to another table; whoever is on the way to them comes there.</summary>
    internal void RedirectInvitees(Lobby from, Lobby to)
    {
        foreach (var (uid, way) in arriving.ToList())
            if (way.House == from && to.Members.Contains(way.Host)) arriving[uid] = way with { House = to };
    }

    /// <summary>How many others have been called into a lobby, or are on their way there: a seat is kept for each.</summary>
    internal int CountInvitees(Lobby lobby, Player except) =>
        Invitations.GetOpen<LobbyInvitation>()
            .Where(invitation => !invitation.IsExpired && LobbyOf(invitation.From) == lobby && HasSeat(invitation.From, lobby))
            .Select(invitation => invitation.To.Uid).Concat(FindComing(lobby))
            .Distinct().Count(uid => uid != except.Uid);

    /// <summary>Returns the invitees who have not answered a player yet.</summary>
    internal IEnumerable<Player> FindInvitees(Player inviter) =>
        Invitations.GetOpen<LobbyInvitation>().Where(invitation => invitation.From == inviter
            && invitation is { IsDelivered: true, IsOpen: true }).Select(invitation => invitation.To);

    /// <summary>
    /// A player who opens a game accepts the invitation of a friend to it, and one that they have put off in the last two minutes. Strangers may
    /// invite as often as they like. If the round has begun, the player watches.
    /// </summary>
    private void AcceptInvitation(Player player, MiniGame game)
    {
        if (Invitations.Find<LobbyInvitation>(
            invitation => invitation.To == player
                && invitation.Game == game
                && (invitation is { IsPostponed: true, IsExpired: false }
                    || (invitation.IsPostponed || invitation.IsOpen)
                        && Server.Get<Relationships>().Between(invitation.To, invitation.From) >= Relationship.Friends)
                && LobbyOf(invitation.From) is { } lobby
                && Server.Get<Lobbies>().MayShareLobby(player, lobby)) is not { } invitation)
            return;
        // Whatever comes of it: who finds no place reads why.
        Server.Get<Relationships>().Strengthen(invitation.From.Uid, player.Uid, Relationship.Invited);
        var yes = new CSHouseGuestAnswer { InviterUid = invitation.From.Uid, IsAgree = true };
        if (Answer(player, yes).Place != Place.WatchRound) return;
        yes.Watches = true;
        Answer(player, yes);
    }

    /// <summary>Somebody to whom the player belongs waits for an answer.</summary>
    private bool IsWaiting(LobbyInvitation invitation) =>
        invitation.IsOpen && Server.Get<Relationships>().Between(invitation.To, invitation.From) > Relationship.None;

    /// <returns>Why nobody is asked; none when they are, or were before.</returns>
    private Refusal? Call(Player player, long uid)
    {
        // Who only watches keeps no seats for others.
        if (Server.Get<Lobbies>().Find(player) is not { } lobby
            || lobby.SeatOf(player) is null
            || Server.Get<PlayerInteractions>().FindPlayerOrResident(uid) is not { } guest
            || guest == player)
            return Away;
        if (guest is Resident friend)
            return !Server.Get<Relationships>().AreFriends(player, friend) || !CanBeInvited(friend, player) ? Away : lobby.Seat(friend)
                ? null : Full;
        // They have said yes already.
        if (arriving.GetValueOrDefault(guest.Uid).House == lobby) return null;
        if (!CanBeInvited(guest, player)) return Away;
        // One question at a time is enough.
        if (IsAsked(player, guest)) return null;
        var invitation = new LobbyInvitation(player, guest, lobby.Game, Server.Clock.Now);
        if (Ask(invitation) is { } refusal) return refusal;
        invitation.Deliver(Server.Clock.Now);
        return null;
    }

    private Refusal? Ask(LobbyInvitation invitation)
    {
        if (Invitations.Ask(invitation, SceneInvitation.LongestAbsence) is { } refusal) return refusal;
        Server.Clock.After(Patience, () =>
        {
            if (Invitations.Has<LobbyInvitation>(asked => asked == invitation)) invitation.Expire();
        });
        return null;
    }

    /// <summary>Asks somebody along as soon as their friend is there, and they have no round to play.</summary>
    private void Reach(LobbyInvitation invitation)
    {
        if (Server.Get<Lobbies>().Find(invitation.From) is not { } lobby || lobby.Game != invitation.Game) return;
        if (lobby.Members.Contains(invitation.To)) Invitations.Take<LobbyInvitation>(asked => asked == invitation);
        // When both have gone on, one of them is asked.
        else if (CanBeInvited(invitation.To, invitation.From) && !IsAsked(invitation.To, invitation.From))
            invitation.Deliver(Server.Clock.Now);
    }

    /// <summary>What is left for a guest in the lobby of whoever has asked them.</summary>
    private Place FindPlace(LobbyInvitation asked, Lobby? lobby, bool watches)
    {
        if (lobby is null || lobby.Game != asked.Game) return Place.Gone;
        if (lobby.Phase != Phase.Ready) return !lobby.Game.CanBeWatched ? Place.Playing : watches ? Place.Free : Place.WatchRound;
        if (lobby.FreeSeatCount > FindComing(lobby).Count(uid => uid != asked.To.Uid)) return Place.Free;
        if (!lobby.Game.CanBeWatched) return Place.Full;
        return watches || asked.IsToNextGame ? Place.Free : Place.Watch;
    }

    /// <summary>Those who have said yes to somebody who sits in a lobby.</summary>
    private IEnumerable<long> FindComing(Lobby lobby) =>
        arriving.Where(guest => guest.Value.House == lobby && HasSeat(guest.Value.Host, lobby)).Select(guest => guest.Key);

    /// <summary>Who asks may themselves be on their way to another friend.</summary>
    private Lobby? LobbyOf(Player player) => arriving.GetValueOrDefault(player.Uid).House ?? Server.Get<Lobbies>().Find(player);

    private bool HasSeat(Player host, Lobby lobby) =>
        lobby.SeatOf(host) is not null || arriving.GetValueOrDefault(host.Uid).House == lobby;

    private bool IsAsked(Player player, Player guest) =>
        Invitations.Has<LobbyInvitation>(
            asked => asked.From == player && asked.To == guest && asked is { IsDelivered: true, IsOpen: true });

    /// <summary>Whoever walks in the park can come, and whoever sits in a lobby or looks at a result; others play already.</summary>
    private bool CanBeInvited(Player player, Player host) =>
        player is Resident resident ? Server.Get<Residents>().IsAvailable(resident, host)
        : Server.Get<Lobbies>().Find(player) is { } lobby ? lobby.Phase is Phase.Ready or Phase.Settlement
        : player.Scene is { IsPublic: true };
}
