using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>The lobbies of the mini-games: whoever wants to play meets there, and residents take the seats that stay empty.</summary>
public sealed class Lobbies : Feature, IOccupation
{
    /// <summary>Other players come first.</summary>
    private static readonly TimeSpan WaitingTime = TimeSpan.FromSeconds(3);

    private static readonly TimeSpan ReturnTime = TimeSpan.FromMinutes(1);

    private static readonly Refusal NoGame = new("OBE-100001", "there is no such game");
    private static readonly Refusal NoLobby = new("OBE-100002", "join a house first");
    private static readonly Refusal Full = new("OBE-100003", "slot is full");
    private static readonly Refusal NotTheMaster = new("OBE-100004", "only the master can do that");
    private static readonly Refusal Unready = new("OBE-100005", "somebody is not ready");
    private static readonly Refusal JustKicked = new("OBE-100006", "the master has just sent the player off", "房主请你先看一会儿，过一会儿再坐下吧");
    private static readonly Refusal Playing = new("OBE-100011", "the game is in gaming");
    private static readonly Refusal NoSuchMode = new("OBE-100021", "house game not support change model");

    private readonly Dictionary<GameType, MiniGame> games = [];
    private readonly List<Lobby> lobbies = [];

    /// <summary>With whom each player has left a lobby or a game last.</summary>
    private readonly Dictionary<Player, Party> parties = [];

    /// <summary>Limits how often a player can cancel the search for opponents, because this stops it for the whole lobby.</summary>
    private readonly RateLimit<long> searchStops;
    private long lastUid;

    public Lobbies(ParkServer server) : base(server)
    {
        searchStops = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 3);
        server.Clock.Every(TimeSpan.FromSeconds(1), () => lobbies, FillSeat);
    }

    [Route("house.house.join")]
    public Answer<SCHouseJoin> Join(Player player, CSHouseJoin request)
    {
        if (!games.TryGetValue((GameType)request.GameId, out var game)) return NoGame;
        var lobby = ChooseLobby(player, game, request.ChannelId);
        var before = Find(player);
        if (before is not null && before != lobby) Leave(before, player);
        lobby.Add(player);
        lobby.PushState();
        if (before != lobby) TellOfFriends(player, lobby);
        return new SCHouseJoin { GameData = lobby.Describe() };
    }

    [Route("house.house.exit")]
    public SCHouseExit Exit(Player player, CSHouseExit request)
    {
        if (Find(player) is { } lobby && (request.Force || lobby.Phase == Phase.Ready)) Leave(lobby, player);
        return new SCHouseExit();
    }

    [Route("house.game.join")]
    public Answer<SCHouseGameJoin> Sit(Player player, CSHouseGameJoin request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        if (!lobby.MaySit(player)) return JustKicked;
        lobby.Party.StopSpectating(player);
        if (!lobby.Sit(player, request.SlotId)) return Full;
        lobby.PushState();
        return new SCHouseGameJoin();
    }

    [Route("house.game.exit")]
    public Answer<SCHouseGameExit> GetUp(Player player, CSHouseGameExit request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        lobby.GiveUpSeat(player);
        lobby.PushState();
        return new SCHouseGameExit();
    }

    [Route("house.game.ready")]
    public Answer<SCHouseGameReady> Ready(Player player, CSHouseGameReady request)
    {
        if (Find(player) is not { } lobby || lobby.SeatOf(player) is null) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        lobby.SetReady(player);
        return new SCHouseGameReady();
    }

    [Route("house.game.kick")]
    public Answer<SCHouseGameKick> Kick(Player player, CSHouseGameKick request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (!lobby.IsMaster(player)) return NotTheMaster;
        if (lobby.Phase is not (Phase.Ready or Phase.Matching)) return Playing;
        // Seats may have changed since it was pressed.
        var seat = request.PlayerUid == 0
            ? lobby.Seats.GetValueOrDefault(request.SlotId)
            : lobby.Seats.Values.FirstOrDefault(seat => seat.Player.Uid == request.PlayerUid);
        if (seat?.Player is not { } other || other == player) return new SCHouseGameKick();
        lobby.Kick(other);
        return new SCHouseGameKick();
    }

    [Route("house.game.start")]
    public Answer<SCHouseGameStart> Start(Player player, CSHouseGameStart request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        var isTired = lobby.MayStopWaiting(player);
        if (!isTired && !lobby.IsMaster(player)) return NotTheMaster;
        if (lobby.Phase != Phase.Ready) return Playing;
        if (lobby.Game.Refuse(lobby) is { } refusal) return refusal;
        if (isTired) lobby.StopWaitingForUnready();
        if (lobby.Seats.Values.Any(seat => !seat.IsReady)) return Unready;
        lobby.DeclineInvitations();
        if (lobby.LooksForOthers) lobby.StartSearch();
        else lobby.Start();
        return new SCHouseGameStart();
    }

    [Route("house.game.cancelMatch")]
    public Answer<SCHouseGameCancelMatch> CancelSearch(Player player, CSHouseGameCancelMatch request)
    {
        if (Find(player) is not { } lobby || lobby.SeatOf(player) is null) return NoLobby;
        if (lobby.Phase == Phase.Matching && !searchStops.TryTake(player.Uid)) return Playing;
        if (lobby.StopSearch()) Notices.TellWhoStopped(player, lobby.Seats.Values.Select(seat => seat.Player));
        return new SCHouseGameCancelMatch();
    }

    /// <summary>The host app's room plays among its own people, or against others.</summary>
    [Route("house.game.changeMatchMode")]
    public Answer<SCHouseChangeMatchMode> ChangeSearch(Player player, CSHouseChangeMatchMode request)
    {
        if (Find(player) is not { } lobby || lobby.SeatOf(player) is null) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        lobby.IsAgainstOthers = request.Mode is CSHouseChangeMatchMode.Types.Mode.Match or CSHouseChangeMatchMode.Types.Mode.Qualifying;
        return new SCHouseChangeMatchMode();
    }

    /// <summary>The player has gone on to another game; their client begins anew there.</summary>
    [Route("house.game.change")]
    public SCHouseGameChange Change(Player player, CSHouseGameChange request)
    {
        if (Find(player) is not { } lobby) return new SCHouseGameChange();
        Server.Get<LobbyInvitations>().InvitePartyToNextGame(player, lobby, (GameType)request.NewGameId);
        Leave(lobby, player);
        return new SCHouseGameChange();
    }

    [Route("house.game.changeModel")]
    public Answer<SCHouseGameChangeModel> ChangeMode(Player player, CSHouseGameChangeModel request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (!lobby.IsMaster(player)) return NotTheMaster;
        if (lobby.Phase != Phase.Ready) return Playing;
        if (!lobby.Game.HasMode(request.ModeType)) return NoSuchMode;
        lobby.Change(request.ModeType);
        lobby.PushState();
        return new SCHouseGameChangeModel();
    }

    [Route("house.client.broadcast")]
    public SCHouseClientBroadcast Broadcast(Player player, CSHouseClientBroadcast request)
    {
        var news = new SCHouseClientBroadcast { InRoom = request.InRoom, PlayerId = player.Uid };
        foreach (var member in Find(player)?.Members ?? [])
            if (member != player) member.Push("house.client.broadcast", news);
        return news;
    }

    public override void OnLogout(Player player)
    {
        if (Find(player) is { } lobby) Leave(lobby, player);
        LeaveParty(player);
    }

    public override void OnJoined(Scene scene, Player player)
    {
        // Players leave their party when they return to the park. Otherwise, they would join it again when they next open a mini-game.
        if (scene.IsPublic) LeaveParty(player);
        if (scene.Get<SceneRound>().Room is { } room) room.Lobby.OnCame(room, player);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<SceneRound>().Room is not { } room) return;
        parties[player] = room.Lobby.HomeLobbyOf(player).Party;
        room.Lobby.OnLeft(room, player);
    }

    internal override IEnumerable<Player> AwayPlayers => lobbies.SelectMany(lobby => lobby.AwayPlayers);

    internal override IEnumerable<Player> MatesOf(Player player) =>
        lobbies.Find(lobby => lobby.SeatOf(player) is not null || lobby.AwayPlayers.Contains(player))?.Members ?? [];

    internal override bool MayHear(Player player, string room) =>
        Find(player) is { } lobby && lobby.VoiceRoom == room && lobby.MayHear(player);

    /// <summary>Shows a player's lobby, if they are in one, what they have changed.</summary>
    internal void PushState(Player player) => Find(player)?.PushState();

    internal void Add(MiniGame game) => games.Add(game.Kind, game);

    internal MiniGame? Find(GameType kind) => games.GetValueOrDefault(kind);

    internal Lobby? FindSearching(MiniGame game, Lobby except) =>
        lobbies.Find(lobby => lobby.Game == game && lobby != except && lobby.Mode == except.Mode && lobby.Phase == Phase.Matching);

    bool IOccupation.Occupies(Resident resident) => FindSeated(resident) is not null;

    /// <summary>The lobby where somebody sits, or from which they play.</summary>
    internal Lobby? FindSeated(Player player) => lobbies.Find(
        lobby => lobby.SeatOf(player) is not null
            || (lobby.Room is { } room && (room.Players.Contains(player) || room.Extras.Contains(player))));

    public Lobby? Find(Player player) => lobbies.Find(lobby => lobby.Members.Contains(player));

    /// <summary>Where the player was asked to come, where their party is, or where somebody waits.</summary>
    private Lobby ChooseLobby(Player player, MiniGame game, string channel)
    {
        var open = lobbies.FindAll(lobby => lobby.Game == game);
        if (open.Find(lobby => lobby.KeepsSeatFor(player)) is { } left) return left;
        var isBack = open.Exists(lobby => lobby.Members.Contains(player) || lobby.Party == parties.GetValueOrDefault(player));
        if (Server.Get<LobbyInvitations>().TakeInvitingLobby(player, game, isBack) is { } host) return host;
        open.RemoveAll(lobby => lobby.Channel != channel || !MayShareLobby(player, lobby));
        var own = open.Find(lobby => lobby.Members.Contains(player) && (lobby.Phase == Phase.Ready || lobby.SeatOf(player) is not null));
        if (FindParty(player, own, open) is { } party) return party;
        open.RemoveAll(lobby => !game.Suits(lobby, player));
        // Those come first who are closest to the player, and of them those who have a place.
        var relationships = Server.Get<Relationships>().RelationshipsOf(player);
        foreach (var lobby in open.Where(lobby => lobby != own && lobby.Members.Count > 0)
            .OrderByDescending(lobby => lobby.Members.Max(relationships)).ThenByDescending(HasPlace))
        {
            if (HasPlace(lobby)) return lobby;
            if (own is null && SeparateInviter(player, lobby) is { } table) return table;
        }
        return own ?? open.Find(lobby => lobby.Party == parties.GetValueOrDefault(player) && HasPlace(lobby)) ?? Open(game, channel);

        bool HasPlace(Lobby lobby) => channel.Length > 0 || lobby.FreeSeatCountFor(player) > 0;
    }

    private Lobby Open(MiniGame game, string channel, Lobby? before = null)
    {
        var made = new Lobby(Server, ++lastUid, channel, game, before);
        lobbies.Add(made);
        return made;
    }

    /// <summary>
    /// Friends leave a game one by one, and those who stay to its end later still. All of them meet where the first one waits: in
    /// the newest lobby of their party, and in a new one while the others play.
    /// </summary>
    /// <param name="own">Where the player still is.</param>
    /// <param name="open">The lobbies from which they may choose, the oldest first.</param>
    private Lobby? FindParty(Player player, Lobby? own, List<Lobby> open)
    {
        if (own is { Phase: not Phase.Ready }) return own;
        var party = own is { Members.Count: > 1 } or { Level: > 1 } or { HasPlayed: true } ? own.Party : parties.GetValueOrDefault(player);
        var lobbies = open.FindAll(lobby => lobby.Party == party);
        var count = own is not null && own.Party == party ? own.Members.Count : 1;
        if (lobbies.FindLast(lobby => lobby == own || MayJoin(lobby, player, count)) is { } meeting) return meeting;
        if (lobbies.FindLast(lobby => lobby is not { Phase: Phase.Ready, Members.Count: 0 }) is { } taken)
            return Open(taken.Game, taken.Channel, before: taken);
        return IsAwaited(party, player) ? lobbies.LastOrDefault() : null;
    }

    /// <summary>There is a place for so many, or only friends are there; with those one may also stand and watch.</summary>
    private bool MayJoin(Lobby lobby, Player player, int count) =>
        lobby is { Phase: Phase.Ready, Members.Count: > 0 }
            && (lobby.FreeSeatCountFor(player) >= count || lobby.Members.All(member => parties.GetValueOrDefault(member) == lobby.Party));

    /// <summary>Somebody else has left a lobby as well, and is on the way to another.</summary>
    private bool IsAwaited(Party? party, Player player) => FindReturning(party).Any(other => other != player);

    /// <summary>Returns the players of a party who have left a game or a lobby, and have not reached the next lobby yet.</summary>
    private IEnumerable<Player> FindReturning(Party? party) =>
        parties.Where(other => other.Value == party && other.Key.Scene is null && Find(other.Key) is null).Select(other => other.Key);

    /// <summary>Returns the players of a lobby's party who have left it before the others, and wait in another lobby or are on the way there.</summary>
    internal IEnumerable<Player> FindPartyElsewhere(Lobby lobby) =>
        lobbies.Where(other => other != lobby && other.Party == lobby.Party).SelectMany(other => other.Members)
            .Concat(FindReturning(lobby.Party))
            .Where(lobby.Party.Includes);

    private void LeaveParty(Player player)
    {
        if (parties.Remove(player, out var party)) party.StopSpectating(player);
    }

    /// <summary>
    /// Whether a player may be led to a lobby: nobody there has blocked them, or was kicked by them or has kicked them. A single kick doesn't
    /// separate friends, nor players who have accepted an invitation from each other, nor those who come back from a round together.
    /// </summary>
    internal bool MayShareLobby(Player player, Lobby lobby)
    {
        var (blocked, relationships) = (Server.Get<PlayerInteractions>().BlockedWith(player), Server.Get<Relationships>());
        var isBack = lobby.Members.Contains(player) || (lobby.Party == parties.GetValueOrDefault(player) && lobby.Party.Includes(player));
        return !lobby.Members.Any(
            member => blocked.Contains(member.Uid)
                || (!isBack && relationships.AreParted(player, member)
                    && (relationships.Between(player, member) < Relationship.Friends || !lobby.MaySit(player))));
    }

    /// <summary>Tells a player why they aren't in the same lobby as their friends. Either it's full, or the game has started.</summary>
    private void TellOfFriends(Player player, Lobby own)
    {
        var relationships = Server.Get<Relationships>().RelationshipsOf(player);
        if (own.Members.Any(member => relationships(member) >= Relationship.Friends)) return;
        var friends =
            from lobby in lobbies
            where lobby.Game == own.Game && lobby.Party != own.Party && lobby.FreeSeatCountFor(player) <= 0 && MayShareLobby(player, lobby)
            from member in lobby.Members
            where relationships(member) >= Relationship.Friends
            orderby relationships(member) descending
            select $"{member.Name}那桌{(lobby.Phase == Phase.Ready ? "坐满了" : "已经开始了")}，你先在这里玩一局吧";
        if (friends.FirstOrDefault() is { } why) Notices.ShowToast(player, why);
    }

    private void Leave(Lobby lobby, Player player)
    {
        parties[player] = lobby.HomeLobbyOf(player).Party;
        lobby.RemoveMember(player);
        if (player.Scene?.Get<SceneRound>().Room is { } room && room.Lobby == lobby) Server.Get<Scenes>().Leave(player);
        lobby.OnMemberLeft(player);
        lobby.GiveSeatToSpectator($"{player.Name}不在", except: player);
        Server.Get<VoiceRooms>().Remove(player, lobby.VoiceRoom);
        lobby.PushState();
        if (lobby.Members.Count > 0) return;
        if (!lobby.HasPlayed) lobbies.Remove(lobby);
        // Keep an empty lobby for a while, so that players who return from a game find it again.
        else Server.Clock.After(ReturnTime, () =>
        {
            if (lobby.Members.Count == 0) lobbies.Remove(lobby);
        });
    }

    private void FillSeat(Lobby lobby)
    {
        lobby.PushMayStopWaiting();
        if (lobby.Phase != Phase.Ready || !lobby.HasHumanPlayers || Server.Clock.Now - lobby.LastMove < WaitingTime) return;
        if (FindLatecomerLobby(lobby) is { Members: [var late] } own)
        {
            Move(late, own, lobby);
            return;
        }
        if (lobby.FillSeat()) lobby.PushState();
    }

    /// <summary>
    /// Moves a player who sits with strangers to a new lobby, so that a friend finds a seat there. The player's companions come along.
    /// </summary>
    /// <param name="isCalled">Whether the player has invited the friend. If so, they don't leave another friend for them.</param>
    /// <returns>Null if the player stays, because there are no strangers in the lobby.</returns>
    internal Lobby? MoveToOwnLobby(Player player, Player friend, bool isCalled = false)
    {
        if (Find(player) is not { Phase: Phase.Ready } lobby || lobby.SeatOf(player) is null) return null;
        var circle = lobby.CompanionsOf(player, friend);
        // Of two friends at a table for two, each may have come for somebody else, and a partner comes before a friend.
        if (lobby.HumanPlayers.Where(guest => guest != player).ToList() is [var other] && !lobby.Party.HavePlayedTogether(player, other))
        {
            var relationships = Server.Get<Relationships>().LastingTiesOf(player);
            var relationship = relationships(other);
            var haveOthers = relationship < Relationship.Partners
                && Server.Get<LobbyInvitations>().HaveInvitedDifferentPlayers(player, other);
            if (haveOthers || (!isCalled && relationship < relationships(friend)
                && Server.Get<Relationships>().Between(friend, other) < Relationship.Friends)) circle = [player];
        }
        return lobby.HumanPlayers.Except(circle).Any() ? MoveToOwnLobby(player, friend, circle) : null;
    }

    private Lobby MoveToOwnLobby(Player player, Player friend, List<Player> circle)
    {
        var lobby = Find(player)!;
        foreach (var other in lobby.HumanPlayers.Except(circle).ToList()) Notices.ShowToast(other, $"{player.Name}和{friend.Name}另开了一局");
        var own = Open(lobby.Game, lobby.Channel);
        own.Change(lobby.Mode);
        // None of them is told who decides where they no longer are.
        circle.ForEach(lobby.RemoveMember);
        foreach (var member in circle) Move(member, lobby, own);
        Server.Get<LobbyInvitations>().RedirectInvitees(lobby, own);
        return own;
    }

    /// <summary>
    /// Several couples come to a game at once, and take the seats in the order of their lines: who has come with the player, and isn't ready
    /// yet, goes on with them, unless somebody else at the table has called them.
    /// </summary>
    private Lobby? SeparateInviter(Player player, Lobby lobby)
    {
        if (lobby is not { Phase: Phase.Ready, HasPlayed: false, FreeSeatCount: 0 }) return null;
        var relationships = Server.Get<Relationships>();
        var guests = lobby.HumanPlayers.ToList();
        if (guests.Exists(guest => lobby.SeatOf(guest)!.IsReady)) return null;
        return guests.OrderByDescending(relationships.RelationshipsOf(player))
            .Where(
                guest => relationships.Between(player, guest) >= Relationship.Invited
                    && guests.TrueForAll(other => other == guest || relationships.Between(guest, other) < Relationship.Invited))
            .Select(guest => MoveToOwnLobby(guest, player)).FirstOrDefault(table => table is not null);
    }

    /// <summary>Has somebody sit in another lobby, as ready as they were.</summary>
    private void Move(Player player, Lobby from, Lobby to)
    {
        var isReady = from.SeatOf(player) is { IsReady: true };
        Leave(from, player);
        parties[player] = to.Party;
        to.Add(player);
        if (isReady) to.SetReady(player);
        to.PushState();
    }

    /// <summary>
    /// The lobby of somebody who came while others played, or when there was no place beside a friend, and who has sat alone since. They may
    /// have played a round there meanwhile, as they were told to.
    /// </summary>
    private Lobby? FindLatecomerLobby(Lobby lobby) =>
        lobby.FreeSeatCount > 0
            ? lobbies.Find(
                other =>
                    other is { HasHumanPlayers: true, Phase: Phase.Ready, Members: [var late] }
                        && other != lobby
                        && lobby.FreeSeatCountFor(late) > 0
                        && Server.Get<LobbyInvitations>().CountInvitees(other, late) == 0
                        && other.Game == lobby.Game
                        && other.Channel == lobby.Channel
                        && MayShareLobby(late, lobby)
                        && lobby.Game.Suits(lobby, late)
                        && (lobby.HasPlayed
                            ? !other.HasPlayed
                                || lobby.Members.Any(member => Server.Get<Relationships>().Between(late, member) >= Relationship.Friends)
                            : lobby.Members is [var friend] && Server.Get<Relationships>().AreFriends(late, friend)))
            : null;
}
