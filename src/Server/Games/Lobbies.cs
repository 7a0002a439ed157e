using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>Manages the lobbies, where players meet before a mini-game. Residents take the seats that stay empty.</summary>
public sealed class Lobbies : Feature, IOccupation
{
    /// <summary>How long a free seat is kept for human players before a resident takes it.</summary>
    private static readonly TimeSpan WaitingTime = TimeSpan.FromSeconds(3);

    private static readonly TimeSpan ReturnTime = TimeSpan.FromMinutes(1);

    /// <summary>Maximum number of lobbies that are compared with all others each second.</summary>
    private const int MaxMergeSearches = 5;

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

    /// <summary>The party to which each player belonged when they last left a lobby or a game.</summary>
    private readonly Dictionary<Player, Party> parties = [];

    /// <summary>Limits how often a player can cancel a lobby's search for opponents.</summary>
    private readonly RateLimit<long> searchCancellations;
    private long lastUid;

    public Lobbies(ParkServer server) : base(server)
    {
        searchCancellations = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 3);
        server.Clock.RunEvery(TimeSpan.FromSeconds(1), () => lobbies, FillFreeSeat);
    }

    [Route("house.house.join")]
    public Answer<SCHouseJoin> JoinLobby(Player player, CSHouseJoin request)
    {
        if (!games.TryGetValue((GameType)request.GameId, out var game)) return NoGame;
        var lobby = ChooseLobby(player, game, request.ChannelId);
        var before = Find(player);
        if (before is not null && before != lobby) LeaveLobby(before, player);
        lobby.AddMember(player);
        lobby.PushState();
        if (before != lobby) ExplainMissingFriends(player, lobby);
        return new SCHouseJoin { GameData = lobby.ToMessage() };
    }

    [Route("house.house.exit")]
    public SCHouseExit ExitLobby(Player player, CSHouseExit request)
    {
        if (Find(player) is { } lobby && (request.Force || lobby.Phase == Phase.Ready)) LeaveLobby(lobby, player);
        return new SCHouseExit();
    }

    [Route("house.game.join")]
    public Answer<SCHouseGameJoin> TakeSeat(Player player, CSHouseGameJoin request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        if (!lobby.MayTakeSeat(player) || (!lobby.IsShown(player) && !MayShareLobby(player, lobby))) return JustKicked;
        lobby.Party.ForgetWishToSpectate(player);
        if (!lobby.TryTakeSeat(player, request.SlotId)) return Full;
        lobby.PushState();
        return new SCHouseGameJoin();
    }

    [Route("house.game.exit")]
    public Answer<SCHouseGameExit> GiveUpSeat(Player player, CSHouseGameExit request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        lobby.GiveUpSeat(player);
        lobby.PushState();
        return new SCHouseGameExit();
    }

    [Route("house.game.ready")]
    public Answer<SCHouseGameReady> SetReady(Player player, CSHouseGameReady request)
    {
        if (Find(player) is not { } lobby || lobby.FindSeat(player) is null) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        lobby.MarkAsReady(player);
        return new SCHouseGameReady();
    }

    [Route("house.game.kick")]
    public Answer<SCHouseGameKick> KickPlayer(Player player, CSHouseGameKick request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (!lobby.IsMaster(player)) return NotTheMaster;
        if (lobby.Phase is not (Phase.Ready or Phase.Matching)) return Playing;
        // Find the player by uid if possible, because someone else may have taken their seat in the meantime.
        var seat = request.PlayerUid == 0
            ? lobby.Seats.GetValueOrDefault(request.SlotId)
            : lobby.Seats.Values.FirstOrDefault(seat => seat.Player.Uid == request.PlayerUid);
        if (seat?.Player is not { } other || other == player) return new SCHouseGameKick();
        lobby.Kick(other);
        return new SCHouseGameKick();
    }

    [Route("house.game.start")]
    public Answer<SCHouseGameStart> StartGame(Player player, CSHouseGameStart request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        var mayStopWaiting = lobby.MayStartWithoutOthers(player);
        if (!mayStopWaiting && !lobby.IsMaster(player)) return NotTheMaster;
        if (lobby.Phase != Phase.Ready) return Playing;
        if (lobby.Game.CheckCanStart(lobby) is { } refusal) return refusal;
        if (mayStopWaiting) lobby.StopWaitingForUnreadyPlayers();
        if (lobby.Seats.Values.Any(seat => !seat.IsReady)) return Unready;
        lobby.EndInvitationsToMembers();
        if (lobby.NeedsOpponents) lobby.StartOpponentSearch();
        else lobby.StartGame();
        return new SCHouseGameStart();
    }

    [Route("house.game.cancelMatch")]
    public Answer<SCHouseGameCancelMatch> CancelOpponentSearch(Player player, CSHouseGameCancelMatch request)
    {
        if (Find(player) is not { } lobby || lobby.FindSeat(player) is null) return NoLobby;
        if (lobby.Phase == Phase.Matching && !searchCancellations.TryUse(player.Uid)) return Playing;
        if (lobby.StopOpponentSearch()) Notices.ShowWhoCancelledSearch(player, lobby.Seats.Values.Select(seat => seat.Player));
        return new SCHouseGameCancelMatch();
    }

    /// <summary>Sets whether a player wants their lobby to search for opponents before it starts a game.</summary>
    [Route("house.game.changeMatchMode")]
    public Answer<SCHouseChangeMatchMode> ChangeMatchMode(Player player, CSHouseChangeMatchMode request)
    {
        if (Find(player) is not { } lobby || lobby.FindSeat(player) is null) return NoLobby;
        if (lobby.Phase != Phase.Ready) return Playing;
        lobby.SetSeeksOpponents(
            player, request.Mode is CSHouseChangeMatchMode.Types.Mode.Match or CSHouseChangeMatchMode.Types.Mode.Qualifying);
        return new SCHouseChangeMatchMode();
    }

    /// <summary>Lets a player switch to another mini-game, and invites their party to it.</summary>
    [Route("house.game.change")]
    public SCHouseGameChange ChangeGame(Player player, CSHouseGameChange request)
    {
        if (Find(player) is not { } lobby) return new SCHouseGameChange();
        Server.Get<LobbyInvitations>().InvitePartyToNextGame(player, lobby, (GameType)request.NewGameId);
        LeaveLobby(lobby, player);
        return new SCHouseGameChange();
    }

    [Route("house.game.changeModel")]
    public Answer<SCHouseGameChangeModel> ChangeMode(Player player, CSHouseGameChangeModel request)
    {
        if (Find(player) is not { } lobby) return NoLobby;
        if (!lobby.IsMaster(player)) return NotTheMaster;
        if (lobby.Phase != Phase.Ready) return Playing;
        if (!lobby.Game.HasMode(request.ModeType)) return NoSuchMode;
        lobby.ChangeMode(request.ModeType);
        lobby.PushState();
        return new SCHouseGameChangeModel();
    }

    [Route("house.client.broadcast")]
    public SCHouseClientBroadcast RelayVoiceRoomState(Player player, CSHouseClientBroadcast request)
    {
        var news = new SCHouseClientBroadcast { InRoom = request.InRoom, PlayerId = player.Uid };
        foreach (var member in Find(player)?.Members ?? [])
            if (member != player) member.Push("house.client.broadcast", news);
        return news;
    }

    public override void OnLogout(Player player)
    {
        if (Find(player) is { } lobby) LeaveLobby(lobby, player);
        LeaveParty(player);
    }

    public override void OnJoined(Scene scene, Player player)
    {
        // Players who return to the park leave their party. Otherwise, they would rejoin it in their next mini-game.
        if (scene.IsPublic)
        {
            LeaveParty(player);
            // Earlier parties must not keep a seat for them either.
            foreach (var lobby in lobbies) lobby.Party.TryMarkReturned(player);
        }
        if (scene.Get<SceneRound>().Room is { } room) room.Lobby.OnPlayerEnteredGame(room, player);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<SceneRound>().Room is not { } room) return;
        if (!player.IsLoggedOut) parties[player] = room.Lobby.GetHomeLobby(player).Party;
        room.Lobby.OnPlayerLeftGame(room, player);
    }

    internal override IEnumerable<Player> AwayPlayers => lobbies.SelectMany(lobby => lobby.AwayPlayers);

    internal override IEnumerable<Player> GetFellowPlayers(Player player) =>
        lobbies.Find(lobby => lobby.FindSeat(player) is not null || lobby.AwayPlayers.Contains(player))?.Members ?? [];

    internal override bool CanJoinVoiceRoom(Player player, string room) =>
        Find(player) is { } lobby && lobby.VoiceRoom == room && lobby.MayHear(player);

    /// <summary>Sends the state of a player's lobby to everyone in it.</summary>
    internal void PushLobbyState(Player member) => Find(member)?.PushState();

    internal void AddGame(MiniGame game) => games.Add(game.Kind, game);

    internal MiniGame? Find(GameType kind) => games.GetValueOrDefault(kind);

    internal Lobby? FindSearchingLobby(MiniGame game, Lobby except) =>
        lobbies.Find(lobby => lobby.Game == game && lobby != except && lobby.Mode == except.Mode && lobby.Phase == Phase.Matching
            && Server.Get<PlayerInteractions>().CanBeOpponents(lobby.HumanPlayers, except.HumanPlayers));

    bool IOccupation.Occupies(Resident resident) => FindLobbyBySeat(resident) is not null;

    /// <summary>Returns the lobby where a player or resident has a seat, or whose game they are playing.</summary>
    internal Lobby? FindLobbyBySeat(Player player) => lobbies.Find(
        lobby => lobby.FindSeat(player) is not null
            || (lobby.Room is { } room && (room.Players.Contains(player) || room.ExtraResidents.Contains(player))));

    internal bool AreSeatedTogether(IEnumerable<long> uids) =>
        lobbies.Exists(lobby => uids.All(uid => lobby.Seats.Values.Any(seat => seat.Player.Uid == uid)));

    public Lobby? Find(Player player) => lobbies.Find(lobby => lobby.Members.Contains(player));

    /// <summary>Chooses the lobby that a player joins, or opens a new one if none is suitable.</summary>
    private Lobby ChooseLobby(Player player, MiniGame game, string channel)
    {
        var open = lobbies.FindAll(lobby => lobby.Game == game);
        if (open.Find(lobby => lobby.KeepsSeatForAwayPlayer(player)) is { } keptSeatLobby) return keptSeatLobby;
        var isBack = open.Exists(lobby => lobby.Members.Contains(player) || lobby.Party == parties.GetValueOrDefault(player));
        if (Server.Get<LobbyInvitations>().FindInvitingLobby(player, game, isBack) is { } invitingLobby) return invitingLobby;
        open.RemoveAll(lobby => lobby.Channel != channel || !MayShareLobby(player, lobby));
        var own = open.Find(lobby => lobby.Members.Contains(player) && (lobby.Phase == Phase.Ready || lobby.FindSeat(player) is not null));
        if (own is { HasPlayed: true } && FindFriendToWatch(own) is { } friend)
        {
            var lobby = Find(friend)!;
            if (lobby.Phase != Phase.Ready) lobby.ExplainInGame(player, $"{friend.Name}那桌已经开始了，你先观战吧");
            return lobby;
        }
        if (FindOrOpenPartyLobby(player, own, open) is { } party) return party;
        open.RemoveAll(lobby => !game.AcceptsNewcomer(lobby, player));
        // Prefer lobbies with people whom the player knows well, and then lobbies with a free seat.
        var relationships = Server.Get<Relationships>().GetRelationshipLookup(player);
        foreach (var lobby in open.Where(lobby => lobby != own && lobby.Members.Any(member => CanMeet(lobby, member)))
            .OrderByDescending(lobby => lobby.Members.Max(relationships)).ThenByDescending(HasPlace))
        {
            if (HasPlace(lobby)) return lobby;
            if (own is null && MoveInviterToNewLobby(player, lobby) is { } newLobby) return newLobby;
        }
        return own ?? open.Find(lobby => lobby.Party == parties.GetValueOrDefault(player) && HasPlace(lobby)) ?? OpenLobby(game, channel);

        bool CanMeet(Lobby lobby, Player member) => lobby.IsShown(member) || Server.Get<Relationships>().AreFriends(player, member);

        bool HasPlace(Lobby lobby) => channel.Length > 0 || lobby.CountFreeSeatsFor(player) > 0;
    }

    private Lobby OpenLobby(MiniGame game, string channel, Lobby? previousLobby = null)
    {
        var lobby = new Lobby(Server, ++lastUid, channel, game, previousLobby);
        lobbies.Add(lobby);
        return lobby;
    }

    /// <summary>Returns the lobby where a player can meet their party again after a game, or null.</summary>
    /// <param name="currentLobby">The lobby where the player is now, if any.</param>
    /// <param name="availableLobbies">The lobbies that the player may join, oldest first.</param>
    private Lobby? FindOrOpenPartyLobby(Player player, Lobby? currentLobby, List<Lobby> availableLobbies)
    {
        if (currentLobby is { Phase: not Phase.Ready }) return currentLobby;
        var party = currentLobby is { ShownMembers.Count: > 1 } or { Level: > 1 } or { HasPlayed: true }
            ? currentLobby.Party : parties.GetValueOrDefault(player);
        var lobbies = availableLobbies.FindAll(lobby => lobby.Party == party);
        var count = currentLobby is not null && currentLobby.Party == party ? currentLobby.ShownMembers.Count : 1;
        if (lobbies.FindLast(lobby => lobby == currentLobby || CanMeetPartyIn(lobby, player, count)) is { } meeting) return meeting;
        if (lobbies.FindLast(lobby => lobby is not { Phase: Phase.Ready, Members.Count: 0 }) is { } taken)
            return OpenLobby(taken.Game, taken.Channel, previousLobby: taken);
        return IsAnotherMemberReturning(party, player) ? lobbies.LastOrDefault() : null;
    }

    /// <summary>Returns whether a lobby has enough free seats for a party, or contains only members of the party.</summary>
    private bool CanMeetPartyIn(Lobby lobby, Player player, int neededSeatCount) =>
        lobby is { Phase: Phase.Ready, Members.Count: > 0 }
            && (lobby.CountFreeSeatsFor(player) >= neededSeatCount
                || lobby.Members.All(member => parties.GetValueOrDefault(member) == lobby.Party));

    private bool IsAnotherMemberReturning(Party? party, Player player) => FindReturningMembers(party).Any(other => other != player);

    /// <summary>Returns the members of a party who are on the way from one game or lobby to another.</summary>
    private IEnumerable<Player> FindReturningMembers(Party? party) =>
        parties.Where(other => other.Value == party && other.Key.Scene is null && Find(other.Key) is null).Select(other => other.Key);

    /// <summary>Returns the members of a lobby's party who are in another lobby, or on the way to one.</summary>
    internal IEnumerable<Player> FindPartyMembersElsewhere(Lobby lobby) =>
        lobbies.Where(other => other != lobby && other.Party == lobby.Party).SelectMany(other => other.Members)
            .Concat(FindReturningMembers(lobby.Party))
            .Where(lobby.Party.Includes);

    private void LeaveParty(Player player)
    {
        if (parties.Remove(player, out var party)) party.ForgetWishToSpectate(player);
    }

    /// <summary>
    /// Returns whether a player may join a lobby. Players who have blocked or recently kicked each other are usually kept apart, but a kick
    /// doesn't separate anybody from their friends.
    /// </summary>
    internal bool MayShareLobby(Player player, Lobby lobby)
    {
        var (blocked, relationships) = (Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player), Server.Get<Relationships>());
        var isBack = lobby.Members.Contains(player) || (lobby.Party == parties.GetValueOrDefault(player) && lobby.Party.Includes(player));
        var members = lobby.ShownMembers;
        return !members.Exists(member => blocked.Contains(member.Uid))
            && (isBack || !members.Exists(member => relationships.AreKeptApart(player, member))
                || (lobby.MayTakeSeat(player) && HasFriendIn(lobby, player)));
    }

    /// <summary>Tells a player why they aren't in the same lobby as their friends.</summary>
    private void ExplainMissingFriends(Player player, Lobby joinedLobby)
    {
        var relationships = Server.Get<Relationships>().GetRelationshipLookup(player);
        if (joinedLobby.Members.Any(member => relationships(member) >= Relationship.Friends)) return;
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        var reasons =
            from lobby in lobbies
            where lobby.Game == joinedLobby.Game
            from member in lobby.Members
            where relationships(member) >= Relationship.Friends
            orderby relationships(member) descending
            let reason = FindReason(lobby, member)
            where reason is not null
            select reason;
        if (reasons.FirstOrDefault() is { } why) Notices.ShowToast(player, why);

        string? FindReason(Lobby lobby, Player friend)
        {
            // Name the player whose block separates friends. Otherwise, they couldn't find out who it is.
            if (lobby.ShownMembers.Find(member => blocked.Contains(member.Uid)) is { } separated)
                return $"{separated.Name}也在{friend.Name}那桌，你们俩不能坐在一起";
            if (lobby.Party == joinedLobby.Party || lobby.CountFreeSeatsFor(player) > 0 || !MayShareLobby(player, lobby)) return null;
            return $"{friend.Name}那桌{(lobby.Phase == Phase.Ready ? "坐满了" : "已经开始了")}，你先在这里玩一局吧";
        }
    }

    private void LeaveLobby(Lobby lobby, Player player)
    {
        var home = lobby.GetHomeLobby(player);
        parties[player] = home.Party;
        lobby.RemoveMember(player);
        if (player.Scene?.Get<SceneRound>().Room is { } room && room.Lobby == lobby) Server.Get<Scenes>().Leave(player);
        lobby.OnMemberLeft(player);
        // If this has ended a match against another team, the player's seat is in their own lobby again.
        if (home != lobby) home.RemoveFromSeat(player);
        lobby.GiveSeatToSpectator($"{player.Name}不在", except: [player]);
        Server.Get<VoiceRooms>().RemoveMember(player, lobby.VoiceRoom);
        lobby.PushState();
        if (lobby.Members.Count > 0) return;
        if (!lobby.HasPlayed) lobbies.Remove(lobby);
        else RemoveLaterIfEmpty(lobby);
    }

    /// <summary>Keeps an empty lobby for a while, so that players who return from a game find it again.</summary>
    internal void RemoveLaterIfEmpty(Lobby lobby) => Server.Clock.RunAfter(ReturnTime, () =>
    {
        // A lobby whose team is playing in its opponents' lobby has no members, but they will come back.
        if (lobby is { Members.Count: 0 } and not { Phase: Phase.Gaming, Room: null }) lobbies.Remove(lobby);
    });

    private void FillFreeSeat(Lobby lobby)
    {
        lobby.UpdateWhoMayStart();
        if (lobby.Phase != Phase.Ready || !lobby.HasHumanPlayers || Server.Clock.Now - lobby.LastSeatChange < WaitingTime) return;
        if (IsTurnToMerge(lobby) && FindLobbyToMerge(lobby) is { } own)
        {
            var late = own.HumanPlayers.First();
            MoveToLobby(late, own, lobby);
            var friend = lobby.ShownMembers.Where(member => member != late).MaxBy(Server.Get<Relationships>().GetRelationshipLookup(late))!;
            Notices.ShowToast(late, $"{friend.Name}那桌有空位，你们坐到了一起");
            return;
        }
        if (lobby.TryFillSeatWithResident()) lobby.PushState();
    }

    /// <summary>
    /// Moves a player and their companions to a new lobby, so that a friend can get a seat there. Returns null if they stay.
    /// </summary>
    /// <param name="isInvited">Whether the player has invited the friend.</param>
    internal Lobby? MoveToNewLobby(Player player, Player friend, bool isInvited = false)
    {
        if (Find(player) is not { Phase: Phase.Ready } lobby || lobby.FindSeat(player) is null) return null;
        var companions = lobby.FindCompanions(player, friend);
        // Don't keep two friends together if each is waiting for someone else, or if the player knows the newcomer better.
        if (lobby.HumanPlayers.Where(seated => seated != player).ToList() is [var other] && !lobby.Party.HavePlayedTogether(player, other))
        {
            var relationships = Server.Get<Relationships>().GetLastingRelationshipLookup(player);
            var relationship = relationships(other);
            var haveOthers = relationship < Relationship.Partners
                && Server.Get<LobbyInvitations>().AreWaitingForDifferentInvitees(player, other);
            if (haveOthers || (!isInvited && relationship < relationships(friend)
                && Server.Get<Relationships>().GetRelationship(friend, other) < Relationship.Friends))
            {
                // Spectators go with the player if they know them better than the one who stays.
                var others = Server.Get<Relationships>().GetLastingRelationshipLookup(other);
                companions = [.. lobby.Members.Where(
                    member => member == player || (member != other && relationships(member) > others(member)))];
            }
        }
        return lobby.HumanPlayers.Except(companions).Any()
            ? MoveToNewLobby(companions, $"{friend.Name}来了，你们换到了新的一桌", $"{player.Name}和{friend.Name}另开了一局")
            : null;
    }

    /// <summary>Moves players and spectators from their lobby to a new one.</summary>
    /// <param name="reason">The message to those who move.</param>
    /// <param name="reasonForOthers">The message to everyone who stays in the old lobby.</param>
    internal Lobby MoveToNewLobby(List<Player> companions, string reason, string reasonForOthers)
    {
        var lobby = Find(companions[0])!;
        foreach (var member in lobby.Members) Notices.ShowToast(member, companions.Contains(member) ? reason : reasonForOthers);
        var own = OpenLobby(lobby.Game, lobby.Channel);
        own.ChangeMode(lobby.Mode);
        // Remove all companions first. Otherwise, they would get messages about the old lobby.
        companions.ForEach(lobby.RemoveMember);
        // Spectators follow last, because the first member decides at which level the new lobby starts.
        foreach (var member in companions.OrderBy(member => lobby.FindSeat(member) is null).ToList()) MoveToLobby(member, lobby, own);
        own.PushState();
        Server.Get<LobbyInvitations>().RedirectInvitees(lobby, own);
        return own;
    }

    /// <summary>Moves a newcomer's partner or inviter from a full lobby to a new one, so that both find a seat.</summary>
    private Lobby? MoveInviterToNewLobby(Player newcomer, Lobby lobby)
    {
        if (lobby is not { Phase: Phase.Ready, HasPlayed: false, FreeSeatCount: 0 }) return null;
        var relationships = Server.Get<Relationships>();
        var seatedPlayers = lobby.HumanPlayers.ToList();
        if (seatedPlayers.Exists(seated => lobby.FindSeat(seated)!.IsReady)) return null;
        return seatedPlayers.OrderByDescending(relationships.GetRelationshipLookup(newcomer))
            .Where(
                seated => relationships.GetRelationship(newcomer, seated) >= Relationship.Invited
                    && seatedPlayers.TrueForAll(
                        other => other == seated || relationships.GetRelationship(seated, other) < Relationship.Invited))
            .Select(seated => MoveToNewLobby(seated, newcomer)).FirstOrDefault(table => table is not null);
    }

    /// <summary>Moves a player to another lobby. If they were ready or watching, they still are.</summary>
    internal void MoveToLobby(Player player, Lobby oldLobby, Lobby newLobby)
    {
        var (seat, wantsSeat) = (oldLobby.FindSeat(player), oldLobby.Party.HadToSpectate(player));
        LeaveLobby(oldLobby, player);
        parties[player] = newLobby.Party;
        if (seat is null) newLobby.AddSpectator(player, wantsSeat);
        else newLobby.AddMember(player);
        if (seat is { IsReady: true }) newLobby.MarkAsReady(player);
        // There can be many spectators, so the caller sends the state only once for all of them.
        if (seat is not null) newLobby.PushState();
    }

    /// <summary>
    /// Returns whether to look for a lobby that could be merged with this one. If there are many, they take turns, because comparing all of
    /// them with each other takes long.
    /// </summary>
    private bool IsTurnToMerge(Lobby lobby) =>
        (lobby.Uid + Server.Clock.Milliseconds / 1000) % (lobbies.Count / MaxMergeSearches + 1) == 0;

    /// <summary>Returns another lobby whose only player could move to this one, or null.</summary>
    private Lobby? FindLobbyToMerge(Lobby lobby) =>
        lobby.FreeSeatCount > lobby.InvitedResidentCount
            ? lobbies.Find(other => other.Phase == Phase.Ready && FindLonePlayerFor(lobby, other) is { } late
                && lobby.CountFreeSeatsFor(late) > lobby.InvitedResidentCount
                && HasReasonToMove(late, other, lobby))
            : null;

    /// <summary>Returns a friend who is alone in another lobby, and could play in this one after the current round, or null.</summary>
    internal Player? FindLoneFriend(Lobby lobby) =>
        lobbies.Where(other => other.Phase == Phase.Ready).Select(other => FindLoneFriendFor(lobby, other)).OfType<Player>().FirstOrDefault();

    /// <summary>
    /// Returns a friend in another lobby whom a lobby's only player could watch, and then play with in the next round, or null. Friends
    /// who are reading a result don't count, because they may have left their computer.
    /// </summary>
    internal Player? FindFriendToWatch(Lobby lobby) =>
        (from other in lobbies
         where other.Phase != Phase.Settlement && lobby.Game.CanBeWatched
         let late = FindLoneFriendFor(other, lobby)
         where late is not null
         from member in other.Members
         where other.FindSeat(member) is not null
         orderby Server.Get<Relationships>().GetLastingRelationshipLookup(late)(member) descending
         select member).FirstOrDefault();

    /// <summary>Returns the only player in another lobby if they could play with a friend in this one, or null.</summary>
    private Player? FindLoneFriendFor(Lobby lobby, Lobby other) =>
        lobby.HasSeatForLatecomer
            && FindLonePlayerFor(lobby, other) is { } late
            && lobby.HasSeatedFriend(late)
            ? late : null;

    /// <summary>
    /// Returns the only player in another lobby if they could play in this one, or null. Players don't count as alone if a friend is watching
    /// them.
    /// </summary>
    private Player? FindLonePlayerFor(Lobby lobby, Lobby other) =>
        // Compare these first, because it takes long to count invitees in a crowded park.
        other != lobby
            && other.Game == lobby.Game
            && other.InvitedResidentCount == 0
            && other.HumanPlayers.ToList() is [var late]
            && !HasFriendIn(other, late)
            && lobby.Game.AcceptsNewcomer(lobby, late)
            && Server.Get<LobbyInvitations>().CountInvitees(other, late) == 0
            && MayShareLobby(late, lobby)
            ? late : null;

    private bool HasFriendIn(Lobby lobby, Player player) => lobby.ShownMembers.Exists(
        member => Server.Get<Relationships>().GetRelationship(player, member) >= Relationship.Friends);

    /// <summary>Returns whether a player who is alone in their own lobby would rather be in another one.</summary>
    private bool HasReasonToMove(Player player, Lobby own, Lobby lobby)
    {
        var hasFriendThere = HasFriendIn(lobby, player);
        // Players keep their mode. Only to join a friend, they give up one that they haven't chosen themselves.
        if (own.Mode != lobby.Mode && (own.Mode != ModeType.MtIdle || !hasFriendThere)) return false;
        return hasFriendThere || (lobby.HasPlayed && !own.HasPlayed);
    }
}
