using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>The lobbies of the mini-games: whoever wants to play meets there, and residents take the seats that stay empty.</summary>
public sealed class Houses : Feature, IOccupation
{
    /// <summary>Other players come first.</summary>
    private static readonly TimeSpan WaitingTime = TimeSpan.FromSeconds(3);

    private static readonly TimeSpan ReturnTime = TimeSpan.FromMinutes(1);

    private static readonly Refusal NoGame = new("OBE-100001", "there is no such game");
    private static readonly Refusal NoHouse = new("OBE-100002", "join a house first");
    private static readonly Refusal Full = new("OBE-100003", "slot is full");
    private static readonly Refusal NotTheMaster = new("OBE-100004", "only the master can do that");
    private static readonly Refusal Unready = new("OBE-100005", "somebody is not ready");
    private static readonly Refusal JustSentOff = new("OBE-100006", "the master has just sent the player off", "房主请你先看一会儿，过一会儿再坐下吧");
    private static readonly Refusal Playing = new("OBE-100011", "the game is in gaming");
    private static readonly Refusal NoSuchMode = new("OBE-100021", "house game not support change model");

    private readonly Dictionary<GameType, MiniGame> games = [];
    private readonly List<House> houses = [];

    /// <summary>With whom each player has left a lobby or a game last.</summary>
    private readonly Dictionary<Player, Party> parties = [];

    /// <summary>Nobody stops all searches of the others.</summary>
    private readonly Limit<long> stops;
    private long lastUid;

    public Houses(ParkServer server) : base(server)
    {
        stops = new Limit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 3);
        server.Clock.Every(TimeSpan.FromSeconds(1), () => houses, FillSeat);
    }

    [Route("house.house.join")]
    public Answer<SCHouseJoin> Join(Player player, CSHouseJoin request)
    {
        if (!games.TryGetValue((GameType)request.GameId, out var game)) return NoGame;
        var house = Choose(player, game, request.ChannelId);
        var before = Find(player);
        if (before is not null && before != house) Leave(before, player);
        house.Add(player);
        house.Tell();
        if (before != house) TellOfFriends(player, house);
        return new SCHouseJoin { GameData = house.Describe() };
    }

    [Route("house.house.exit")]
    public SCHouseExit Exit(Player player, CSHouseExit request)
    {
        if (Find(player) is { } house && (request.Force || house.Phase == Phase.Ready)) Leave(house, player);
        return new SCHouseExit();
    }

    [Route("house.game.join")]
    public Answer<SCHouseGameJoin> Sit(Player player, CSHouseGameJoin request)
    {
        if (Find(player) is not { } house) return NoHouse;
        if (house.Phase != Phase.Ready) return Playing;
        if (!house.MaySit(player)) return JustSentOff;
        house.Party.StopWatching(player);
        if (!house.Sit(player, request.SlotId)) return Full;
        house.Tell();
        return new SCHouseGameJoin();
    }

    [Route("house.game.exit")]
    public Answer<SCHouseGameExit> GetUp(Player player, CSHouseGameExit request)
    {
        if (Find(player) is not { } house) return NoHouse;
        if (house.Phase != Phase.Ready) return Playing;
        house.GiveUp(player);
        house.Tell();
        return new SCHouseGameExit();
    }

    [Route("house.game.ready")]
    public Answer<SCHouseGameReady> Ready(Player player, CSHouseGameReady request)
    {
        if (Find(player) is not { } house || house.SeatOf(player) is null) return NoHouse;
        if (house.Phase != Phase.Ready) return Playing;
        house.Agree(player);
        return new SCHouseGameReady();
    }

    [Route("house.game.kick")]
    public Answer<SCHouseGameKick> Kick(Player player, CSHouseGameKick request)
    {
        if (Find(player) is not { } house) return NoHouse;
        if (!house.IsMaster(player)) return NotTheMaster;
        if (house.Phase is not (Phase.Ready or Phase.Matching)) return Playing;
        // Seats may have changed since it was pressed.
        var seat = request.PlayerUid == 0
            ? house.Seats.GetValueOrDefault(request.SlotId)
            : house.Seats.Values.FirstOrDefault(seat => seat.Player.Uid == request.PlayerUid);
        if (seat?.Player is not { } other || other == player) return new SCHouseGameKick();
        house.SendOff(other);
        return new SCHouseGameKick();
    }

    [Route("house.game.start")]
    public Answer<SCHouseGameStart> Start(Player player, CSHouseGameStart request)
    {
        if (Find(player) is not { } house) return NoHouse;
        var isTired = house.MayGoOn(player);
        if (!isTired && !house.IsMaster(player)) return NotTheMaster;
        if (house.Phase != Phase.Ready) return Playing;
        if (house.Game.Refuse(house) is { } refusal) return refusal;
        if (isTired) house.GoOn();
        if (house.Seats.Values.Any(seat => !seat.IsReady)) return Unready;
        house.TurnDownCalls();
        if (house.LooksForOthers) house.StartSearch();
        else house.Start();
        return new SCHouseGameStart();
    }

    [Route("house.game.cancelMatch")]
    public Answer<SCHouseGameCancelMatch> CancelSearch(Player player, CSHouseGameCancelMatch request)
    {
        if (Find(player) is not { } house || house.SeatOf(player) is null) return NoHouse;
        if (house.Phase == Phase.Matching && !stops.Take(player.Uid)) return Playing;
        if (house.StopSearch()) Notices.TellWhoStopped(player, house.Seats.Values.Select(seat => seat.Player));
        return new SCHouseGameCancelMatch();
    }

    /// <summary>The host app's room plays among its own people, or against others.</summary>
    [Route("house.game.changeMatchMode")]
    public Answer<SCHouseChangeMatchMode> ChangeSearch(Player player, CSHouseChangeMatchMode request)
    {
        if (Find(player) is not { } house || house.SeatOf(player) is null) return NoHouse;
        if (house.Phase != Phase.Ready) return Playing;
        house.IsAgainstOthers = request.Mode is CSHouseChangeMatchMode.Types.Mode.Match or CSHouseChangeMatchMode.Types.Mode.Qualifying;
        return new SCHouseChangeMatchMode();
    }

    /// <summary>The player has gone on to another game; their client begins anew there.</summary>
    [Route("house.game.change")]
    public SCHouseGameChange Change(Player player, CSHouseGameChange request)
    {
        if (Find(player) is not { } house) return new SCHouseGameChange();
        Server.Get<HouseGuests>().TakeAlong(player, house, (GameType)request.NewGameId);
        Leave(house, player);
        return new SCHouseGameChange();
    }

    [Route("house.game.changeModel")]
    public Answer<SCHouseGameChangeModel> ChangeMode(Player player, CSHouseGameChangeModel request)
    {
        if (Find(player) is not { } house) return NoHouse;
        if (!house.IsMaster(player)) return NotTheMaster;
        if (house.Phase != Phase.Ready) return Playing;
        if (!house.Game.HasMode(request.ModeType)) return NoSuchMode;
        house.Change(request.ModeType);
        house.Tell();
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
        if (Find(player) is { } house) Leave(house, player);
        LeaveParty(player);
    }

    public override void OnJoined(Scene scene, Player player)
    {
        // Nobody who is out in the park again is led back by themselves.
        if (scene.IsPublic) LeaveParty(player);
        if (scene.Get<GameTable>().Room is { } room) room.House.OnCame(room, player);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<GameTable>().Room is not { } room) return;
        parties[player] = room.House.HomeOf(player).Party;
        room.House.OnLeft(room, player);
    }

    internal override IEnumerable<Player> Missing => houses.SelectMany(house => house.Missing);

    internal override IEnumerable<Player> MatesOf(Player player) =>
        houses.Find(house => house.SeatOf(player) is not null || house.Missing.Contains(player))?.Members ?? [];

    internal override bool MayHear(Player player, string room) =>
        Find(player) is { } house && house.VoiceRoom == room && house.MayHear(player);

    /// <summary>Shows a player's lobby, if they are in one, what they have changed.</summary>
    internal void Tell(Player player) => Find(player)?.Tell();

    internal void Add(MiniGame game) => games.Add(game.Kind, game);

    internal MiniGame? Find(GameType kind) => games.GetValueOrDefault(kind);

    internal House? FindSearching(MiniGame game, House except) =>
        houses.Find(house => house.Game == game && house != except && house.Mode == except.Mode && house.Phase == Phase.Matching);

    bool IOccupation.Keeps(Resident resident) => FindSeated(resident) is not null;

    /// <summary>The lobby where somebody sits, or from which they play.</summary>
    internal House? FindSeated(Player player) => houses.Find(
        house => house.SeatOf(player) is not null
            || (house.Room is { } room && (room.Players.Contains(player) || room.Extras.Contains(player))));

    public House? Find(Player player) => houses.Find(house => house.Members.Contains(player));

    /// <summary>Where the player was asked to come, where their party is, or where somebody waits.</summary>
    private House Choose(Player player, MiniGame game, string channel)
    {
        var open = houses.FindAll(house => house.Game == game);
        if (open.Find(house => house.Awaits(player)) is { } left) return left;
        var isBack = open.Exists(house => house.Members.Contains(player) || house.Party == parties.GetValueOrDefault(player));
        if (Server.Get<HouseGuests>().FindHost(player, game, isBack) is { } host) return host;
        open.RemoveAll(house => house.Channel != channel || !MayMeet(player, house));
        var own = open.Find(house => house.Members.Contains(player) && (house.Phase == Phase.Ready || house.SeatOf(player) is not null));
        if (FindParty(player, own, open) is { } party) return party;
        open.RemoveAll(house => !game.Suits(house, player));
        // Those come first who are closest to the player, and of them those who have a place.
        var ties = Server.Get<Ties>().TiesOf(player);
        foreach (var house in open.Where(house => house != own && house.Members.Count > 0)
            .OrderByDescending(house => house.Members.Max(ties)).ThenByDescending(HasPlace))
        {
            if (HasPlace(house)) return house;
            if (own is null && FindTorn(player, house) is { } table) return table;
        }
        return own ?? open.Find(house => house.Party == parties.GetValueOrDefault(player) && HasPlace(house)) ?? Open(game, channel);

        bool HasPlace(House house) => channel.Length > 0 || house.PlacesFor(player) > 0;
    }

    private House Open(MiniGame game, string channel, House? before = null)
    {
        var made = new House(Server, ++lastUid, channel, game, before);
        houses.Add(made);
        return made;
    }

    /// <summary>
    /// Friends leave a game one by one, and those who stay to its end later still. All of them meet where the first one waits: in
    /// the newest lobby of their party, and in a new one while the others play.
    /// </summary>
    /// <param name="own">Where the player still is.</param>
    /// <param name="open">The lobbies from which they may choose, the oldest first.</param>
    private House? FindParty(Player player, House? own, List<House> open)
    {
        if (own is { Phase: not Phase.Ready }) return own;
        var party = own is { Members.Count: > 1 } or { Level: > 1 } or { HasPlayed: true } ? own.Party : parties.GetValueOrDefault(player);
        var lobbies = open.FindAll(house => house.Party == party);
        var count = own is not null && own.Party == party ? own.Members.Count : 1;
        if (lobbies.FindLast(house => house == own || MayJoin(house, player, count)) is { } meeting) return meeting;
        if (lobbies.FindLast(house => house is not { Phase: Phase.Ready, Members.Count: 0 }) is { } taken)
            return Open(taken.Game, taken.Channel, before: taken);
        return IsAwaited(party, player) ? lobbies.LastOrDefault() : null;
    }

    /// <summary>There is a place for so many, or only friends are there; with those one may also stand and watch.</summary>
    private bool MayJoin(House house, Player player, int count) =>
        house is { Phase: Phase.Ready, Members.Count: > 0 }
            && (house.PlacesFor(player) >= count || house.Members.All(member => parties.GetValueOrDefault(member) == house.Party));

    /// <summary>Somebody else has left a lobby as well, and is on the way to another.</summary>
    private bool IsAwaited(Party? party, Player player) => FindReturning(party).Any(other => other != player);

    /// <summary>Returns the players of a party who have left a game or a lobby, and have not reached the next lobby yet.</summary>
    private IEnumerable<Player> FindReturning(Party? party) =>
        parties.Where(other => other.Value == party && other.Key.Scene is null && Find(other.Key) is null).Select(other => other.Key);

    /// <summary>Returns the players of a lobby's party who have left it before the others, and wait in another lobby or are on the way there.</summary>
    internal IEnumerable<Player> FindGoneAhead(House house) =>
        houses.Where(other => other != house && other.Party == house.Party).SelectMany(other => other.Members)
            .Concat(FindReturning(house.Party))
            .Where(house.Party.Includes);

    private void LeaveParty(Player player)
    {
        if (parties.Remove(player, out var party)) party.StopWatching(player);
    }

    /// <summary>
    /// Whether a player may be led to a lobby: nobody there has blocked them, or was kicked by them or has kicked them. A single kick doesn't
    /// separate friends, nor players who have accepted an invitation from each other, nor those who come back from a round together.
    /// </summary>
    internal bool MayMeet(Player player, House house)
    {
        var (blocked, ties) = (Server.Get<Company>().BlockedWith(player), Server.Get<Ties>());
        var isBack = house.Members.Contains(player) || (house.Party == parties.GetValueOrDefault(player) && house.Party.Includes(player));
        return !house.Members.Any(
            member => blocked.Contains(member.Uid)
                || (!isBack && ties.AreParted(player, member) && (ties.Between(player, member) < Tie.Friends || !house.MaySit(player))));
    }

    /// <summary>Who sits without their friends, and could not be led to them, reads why.</summary>
    private void TellOfFriends(Player player, House own)
    {
        var ties = Server.Get<Ties>().TiesOf(player);
        if (own.Members.Any(member => ties(member) >= Tie.Friends)) return;
        var friends =
            from house in houses
            where house.Game == own.Game && house.Party != own.Party && house.PlacesFor(player) <= 0 && MayMeet(player, house)
            from member in house.Members
            where ties(member) >= Tie.Friends
            orderby ties(member) descending
            select $"{member.Name}那桌{(house.Phase == Phase.Ready ? "坐满了" : "已经开始了")}，你先在这里玩一局吧";
        if (friends.FirstOrDefault() is { } why) Notices.Mention(player, why);
    }

    private void Leave(House house, Player player)
    {
        parties[player] = house.HomeOf(player).Party;
        house.Forget(player);
        if (player.Scene?.Get<GameTable>().Room is { } room && room.House == house) Server.Get<Scenes>().Leave(player);
        house.Remove(player);
        house.LetWatcherPlay($"{player.Name}不在", except: player);
        Server.Get<VoiceRooms>().Remove(player, house.VoiceRoom);
        house.Tell();
        if (house.Members.Count > 0) return;
        if (!house.HasPlayed) houses.Remove(house);
        // Who comes back from a game finds the same lobby again.
        else Server.Clock.After(ReturnTime, () =>
        {
            if (house.Members.Count == 0) houses.Remove(house);
        });
    }

    private void FillSeat(House house)
    {
        house.TellWhoMayGoOn();
        if (house.Phase != Phase.Ready || !house.HasGuests || Server.Clock.Now - house.LastMove < WaitingTime) return;
        if (FindLateComer(house) is { Members: [var late] } own)
        {
            Move(late, own, house);
            return;
        }
        if (house.FillSeat()) house.Tell();
    }

    /// <summary>
    /// Who was put beside strangers, and whose friend finds no place there, goes on with them at a table of their own, and so do all who
    /// belong to them.
    /// </summary>
    /// <param name="isCalled">The friend was asked to come here: nobody leaves for them whoever is here already.</param>
    /// <returns>None where only such sit.</returns>
    internal House? Part(Player player, Player friend, bool isCalled = false)
    {
        if (Find(player) is not { Phase: Phase.Ready } house || house.SeatOf(player) is null) return null;
        var circle = house.CircleOf(player, friend);
        // Of two friends at a table for two, each may have come for somebody else, and a partner comes before a friend.
        if (house.Guests.Where(guest => guest != player).ToList() is [var other] && !house.Party.HavePlayed(player, other))
        {
            var ties = Server.Get<Ties>().LastingTiesOf(player);
            var tie = ties(other);
            var haveOthers = tie < Tie.Partners && Server.Get<HouseGuests>().HaveCalledOthers(player, other);
            if (haveOthers || (!isCalled && tie < ties(friend) && Server.Get<Ties>().Between(friend, other) < Tie.Friends)) circle = [player];
        }
        return house.Guests.Except(circle).Any() ? Part(player, friend, circle) : null;
    }

    private House Part(Player player, Player friend, List<Player> circle)
    {
        var house = Find(player)!;
        foreach (var other in house.Guests.Except(circle).ToList()) Notices.Mention(other, $"{player.Name}和{friend.Name}另开了一局");
        var own = Open(house.Game, house.Channel);
        own.Change(house.Mode);
        // None of them is told who decides where they no longer are.
        circle.ForEach(house.Forget);
        foreach (var member in circle) Move(member, house, own);
        Server.Get<HouseGuests>().Follow(house, own);
        return own;
    }

    /// <summary>
    /// Several couples come to a game at once, and take the seats in the order of their lines: who has come with the player, and isn't ready
    /// yet, goes on with them, unless somebody else at the table has called them.
    /// </summary>
    private House? FindTorn(Player player, House house)
    {
        if (house is not { Phase: Phase.Ready, HasPlayed: false, Places: 0 }) return null;
        var ties = Server.Get<Ties>();
        var guests = house.Guests.ToList();
        if (guests.Exists(guest => house.SeatOf(guest)!.IsReady)) return null;
        return guests.OrderByDescending(ties.TiesOf(player))
            .Where(
                guest => ties.Between(player, guest) >= Tie.Called
                    && guests.TrueForAll(other => other == guest || ties.Between(guest, other) < Tie.Called))
            .Select(guest => Part(guest, player)).FirstOrDefault(table => table is not null);
    }

    /// <summary>Has somebody sit in another lobby, as ready as they were.</summary>
    private void Move(Player player, House from, House to)
    {
        var isReady = from.SeatOf(player) is { IsReady: true };
        Leave(from, player);
        parties[player] = to.Party;
        to.Add(player);
        if (isReady) to.Agree(player);
        to.Tell();
    }

    /// <summary>
    /// The lobby of somebody who came while others played, or when there was no place beside a friend, and who has sat alone since. They may
    /// have played a round there meanwhile, as they were told to.
    /// </summary>
    private House? FindLateComer(House house) =>
        house.Places > 0
            ? houses.Find(
                other =>
                    other is { HasGuests: true, Phase: Phase.Ready, Members: [var late] }
                        && other != house
                        && house.PlacesFor(late) > 0
                        && Server.Get<HouseGuests>().CountCalled(other, late) == 0
                        && other.Game == house.Game
                        && other.Channel == house.Channel
                        && MayMeet(late, house)
                        && house.Game.Suits(house, late)
                        && (house.HasPlayed
                            ? !other.HasPlayed || house.Members.Any(member => Server.Get<Ties>().Between(late, member) >= Tie.Friends)
                            : house.Members is [var friend] && Server.Get<Ties>().AreFriends(late, friend)))
            : null;
}
