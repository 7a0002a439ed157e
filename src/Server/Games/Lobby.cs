using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>A lobby, where players meet before a mini-game, and to which they return afterwards.</summary>
public sealed partial class Lobby
{
    /// <summary>How many levels a player can move up with one victory in a lobby that is ahead of them.</summary>
    private const int MaxLevelGain = 3;

    /// <summary>How long ready players must wait before they may start without the others.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(28);

    /// <summary>How long a new master must have been the master before the players are told.</summary>
    private static readonly TimeSpan AnnouncementDelay = TimeSpan.FromSeconds(2);

    /// <summary>How long seats are kept for players who have left a game and are on the way back.</summary>
    private static readonly TimeSpan MaxReturnTime = TimeSpan.FromMinutes(1);

    private readonly ParkServer server;
    private readonly List<Player> members = [];
    private readonly SortedDictionary<int, Seat> seats = [];

    /// <summary>Players who have given up their seat or were kicked, and haven't sat down here again.</summary>
    private readonly HashSet<Player> formerPlayers = [];

    /// <summary>Why players must watch the round. They are told when they arrive there.</summary>
    private readonly Dictionary<Player, string> reasonsToSpectate = [];

    /// <summary>Spectators who were offered a seat, but haven't been ready for a round since then.</summary>
    private readonly HashSet<Player> playersOfferedSeat = [];

    /// <summary>Counts kicks. Players who are kicked twice within 30 seconds can't take a seat for a while.</summary>
    private readonly RateLimit<long> kicks;

    /// <summary>The player whom the members last saw as the lobby's master.</summary>
    private Player? shownMaster;
    private int shownImpatientCount;

    /// <summary>Opens a lobby.</summary>
    /// <param name="previousLobby">The party's previous lobby, if any. The new lobby takes over its mode and level.</param>
    internal Lobby(ParkServer server, long uid, string channel, MiniGame game, Lobby? previousLobby = null)
    {
        this.server = server;
        kicks = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(30), atOnce: 2);
        Uid = uid;
        Channel = channel;
        Game = game;
        LastSeatChange = server.Clock.Now;
        Party = previousLobby?.Party ?? new Party();
        if (previousLobby is not null) (Mode, Level) = (previousLobby.Mode, previousLobby.Level);
    }

    public long Uid { get; }

    public MiniGame Game { get; }

    public IReadOnlyDictionary<int, Seat> Seats => seats;

    public Phase Phase { get; private set; } = Phase.Ready;

    public ModeType Mode { get; private set; }

    /// <summary>The host app's room to which the lobby belongs, or empty if all players may join.</summary>
    internal string Channel { get; }

    internal IReadOnlyList<Player> Members => members;

    /// <summary>The voice room where members hear each other, in the lobby and in the game.</summary>
    internal string VoiceRoom => $"house {Uid}";

    /// <summary>The next level to play, in mini-games with levels.</summary>
    internal int Level { get; set; } = 1;

    private string LevelKey => $"level {Game.Kind}";

    /// <summary>The game that is being played from this lobby, or null.</summary>
    internal GameRoom? Room => room;

    internal Party Party { get; }

    /// <summary>When a player last took or left a seat, or when the last game ended.</summary>
    internal DateTimeOffset LastSeatChange { get; private set; }

    private int ImpatientCount => members.Count(MayStartWithoutOthers);

    /// <summary>Number of seats that players can still take. Residents' seats count as free.</summary>
    internal int FreeSeatCount => Phase == Phase.Ready ? Game.GetSeatOrder(this).Count(IsSeatFree) : 0;

    internal int InvitedResidentCount => seats.Keys.Count(HasInvitedResident);

    internal bool HasHumanPlayers => HumanPlayers.Any();

    private int SeatCount => Game.GetSeatCount(this);

    /// <summary>The seated player who joined first. They may start the game and change its mode.</summary>
    private Player? Master => members.Where(member => FindSeat(member) is not null).MinBy(Party.GetArrivalRank);

    public Seat? FindSeat(Player player) => seats.Values.FirstOrDefault(seat => seat.Player == player);

    /// <summary>Returns how many free seats a player can choose from. Seats that are reserved for others don't count.</summary>
    internal int CountFreeSeatsFor(Player player) =>
        FreeSeatCount - FindReturningPlayers().Count(other => other != player)
            - server.Get<LobbyInvitations>().CountInvitees(this, player);

    /// <summary>
    /// Returns whether a player may hear the others in the lobby. After giving up their seat, they must know someone there.
    /// </summary>
    internal bool MayHear(Player player) => CreateHearingFilter()(player);

    /// <summary>Returns whether the others in the lobby see a member, either in a seat or as a spectator.</summary>
    internal bool IsShown(Player member) => IsShown(member, CreateHearingFilter());

    /// <summary>
    /// The members whom the others see. When players are brought together or kept apart, the other members don't count, because nobody
    /// could find out who they are.
    /// </summary>
    internal List<Player> ShownMembers
    {
        get
        {
            var mayHear = CreateHearingFilter();
            return members.FindAll(member => IsShown(member, mayHear));
        }
    }

    private bool IsShown(Player member, Predicate<Player> mayHear) => Channel.Length > 0 || FindSeat(member) is not null || mayHear(member);

    /// <summary>Returns a function that checks whether a player may hear the others.</summary>
    private Predicate<Player> CreateHearingFilter()
    {
        // Load the relationships of the seated players only once, because there can be many spectators.
        List<Func<Player, Relationship>>? relationships = null;
        return player => !formerPlayers.Contains(player)
            || (relationships ??= [.. HumanPlayers.Select(server.Get<Relationships>().GetRelationshipLookup)])
                .Exists(getRelationship => getRelationship(player) > Relationship.None);
    }

    /// <summary>Returns a player together with everyone who should stay in the same lobby, such as friends.</summary>
    /// <param name="newcomer">A player who wants to join. Their friends also stay, unless the newcomer is the player's partner, and the
    /// friends are strangers to the player.</param>
    internal List<Player> FindCompanions(Player player, Player newcomer)
    {
        List<Player> companions = [player];
        var newcomerRelationships = server.Get<Relationships>().GetRelationshipLookup(newcomer);
        for (var i = 0; i < companions.Count; i++)
        {
            var relationships = server.Get<Relationships>().GetRelationshipLookup(companions[i]);
            companions.AddRange(members.Except(companions).Where(
                other => relationships(other) >= Relationship.Friends
                    || Party.HavePlayedTogether(companions[i], other)
                    || (newcomerRelationships(other) >= Relationship.Friends
                        && (relationships(other) > Relationship.None || newcomerRelationships(player) < Relationship.Partners))).ToList());
        }
        return members.FindAll(companions.Contains);
    }

    /// <summary>The human players who have a seat.</summary>
    internal IEnumerable<Player> HumanPlayers => seats.Values.Select(seat => seat.Player).Where(player => player is not Resident);

    /// <summary>Returns whether a player may take a seat. Players who were kicked repeatedly have to wait.</summary>
    internal bool MayTakeSeat(Player player) => kicks.IsUseAllowed(player.Uid);

    /// <summary>Returns whether a player has been ready for so long that they may start without the others.</summary>
    internal bool MayStartWithoutOthers(Player player) =>
        Phase == Phase.Ready && FindSeat(player) is { IsReady: true } seat && HasWaitedLongEnough(seat);

    /// <summary>Takes away a player's seat at the master's request. The player may stay and watch.</summary>
    internal void Kick(Player player)
    {
        if (Master is { } master) server.Get<Relationships>().KeepApart(master.Uid, player.Uid);
        GiveUpSeat(player);
        kicks.AddUse(player.Uid);
        PushState(kicked: player);
    }

    /// <summary>Treats a kicked player like one who wants to play but has found no seat.</summary>
    private void LetPlayAgain(Player kicked)
    {
        formerPlayers.Remove(kicked);
        Party.ForgetWishToSpectate(kicked);
        Party.AddSpectator(kicked);
    }

    /// <summary>Frees a player's seat. They will watch the next round unless they sit down again.</summary>
    internal void GiveUpSeat(Player player)
    {
        RemoveFromSeat(player);
        Party.ForgetSeat(player);
        Party.TryMarkReturned(player);
        formerPlayers.Add(player);
        GiveSeatToSpectator($"{player.Name}让座了", except: [player]);
    }

    /// <summary>
    /// Lets the game start without players who have kept the others waiting. Players who have just sat down are marked as ready.
    /// </summary>
    internal void StopWaitingForUnreadyPlayers()
    {
        var unreadyPlayers = seats.Values.Where(seat => !seat.IsReady && HasWaitedLongEnough(seat)).Select(seat => seat.Player).ToList();
        foreach (var late in unreadyPlayers.ToList())
        {
            // If a player is waiting for an invited friend, let them wait in a new lobby, unless one of their companions is ready.
            if (FindSeat(late) is not null
                && server.Get<LobbyInvitations>().FindUndecidedInvitees(late).FirstOrDefault() is { } friend
                && FindCompanions(late, friend) is var companions
                && companions.TrueForAll(companion => FindSeat(companion) is not { IsReady: true }))
            {
                server.Get<Lobbies>().MoveToNewLobby(
                    companions, $"大家先开始了，你们换到了新的一桌等{friend.Name}", $"{late.Name}换到了新的一桌等{friend.Name}");
            }
        }
        unreadyPlayers.RemoveAll(late => FindSeat(late) is null);
        unreadyPlayers.ForEach(RemoveFromSeat);
        foreach (var late in unreadyPlayers)
        {
            GiveSeatToSpectator($"{late.Name}不在", except: unreadyPlayers);
            // Remember that this player would like to play, so that they can get a seat after the round.
            Party.AddSpectator(late);
            const string Reason = "大家等了你一会儿，这一局你先观战吧";
            if (Game.CanBeWatched) ExplainInGame(late, Reason);
            else Notices.ShowToast(late, Reason);
        }
        foreach (var seat in seats.Values.Where(seat => !seat.IsReady)) seat.SetReady(true, server.Clock.Now);
    }

    /// <summary>Gives a free seat to a spectator who would like to play.</summary>
    /// <param name="reason">Why the seat is free, as shown to the spectator.</param>
    internal void GiveSeatToSpectator(string reason, IReadOnlyCollection<Player> except)
    {
        if (Phase != Phase.Ready) return;
        var next = members.Find(member => !except.Contains(member) && FindSeat(member) is null && Party.HadToSpectate(member));
        if (next is not null && CountFreeSeatsFor(next) > 0 && TryTakeSeat(next, -1)) Notices.ShowToast(next, $"{reason}，这一局你来玩吧");
    }

    /// <summary>Whether another player could play after the current round, and nobody here is waiting for the seat.</summary>
    internal bool HasSeatForLatecomer =>
        seats.Count(seat => seat.Value.Player is not Resident || HasInvitedResident(seat.Key))
            + members.Count(CanPlayInsteadOfResident) < SeatCount;

    /// <summary>Whether a player could have the seat of a resident whom nobody has invited.</summary>
    internal bool HasSeatOfUninvitedResident => seats.Any(seat => seat.Value.Player is Resident && !HasInvitedResident(seat.Key));

    /// <summary>
    /// Returns a spectator who could play with a friend instead of a resident, or null. Spectators who ignore the offer get no second one.
    /// </summary>
    internal Player? ChooseSpectatorToPlay()
    {
        if (!HasSeatOfUninvitedResident) return null;
        var found = members.Find(CanPlayInsteadOfResident);
        if (found is not null) playersOfferedSeat.Add(found);
        return found;
    }

    private bool CanPlayInsteadOfResident(Player spectator) => FindSeat(spectator) is null
        && Party.HadToSpectate(spectator)
        && !formerPlayers.Contains(spectator)
        && !playersOfferedSeat.Contains(spectator)
        && HasSeatedFriend(spectator);

    /// <summary>Returns whether a friend of a player has a seat here. Friends who only watch may never get one.</summary>
    internal bool HasSeatedFriend(Player player) =>
        HumanPlayers.Any(seated => server.Get<Relationships>().GetRelationship(player, seated) >= Relationship.Friends);

    /// <summary>Sends the members an update if the number of players who may start without the others has changed.</summary>
    internal void UpdateWhoMayStart()
    {
        if (shownImpatientCount != ImpatientCount) PushState();
    }

    private bool HasWaitedLongEnough(Seat seat) => server.Clock.Now - seat.Since >= Patience;

    public void PushState(Player? kicked = null)
    {
        shownImpatientCount = ImpatientCount;
        // The first round of a party is played at its master's level.
        if (Phase == Phase.Ready && !Game.AlwaysNeedsOpponents && !HumanPlayers.Any(Party.Includes) && Master is { } master)
            Level = LoadLevelProgress(master).Level;
        AnnounceNewMaster();
        var mayHear = CreateHearingFilter();
        var watchers = members.FindAll(member => FindSeat(member) is null && mayHear(member));
        var update = new SCHouseGameUpdate
        {
            GameData = ToMessage(),
            WatcherUids = { watchers.Select(member => member.Uid) },
            Watchers = { watchers.Select(member => member.Name) },
        };
        foreach (var (number, seat) in seats)
        {
            update.Players.Add(new HouseGamePlayer
            {
                User = ToMessage(seat.Player),
                IsReady = seat.IsReady && !(Phase == Phase.Settlement && server.Get<LobbyInvitations>().HasPendingInvitation(seat.Player)),
                IsMaster = seat.Player == Master,
                SlotId = number,
                Rank = seat.Result?.Rank ?? 0,
                Score = seat.Result?.Score ?? 0,
                Award = seat.Result?.Award ?? 0,
                IsAi = seat.Player is Resident ? 1 : 0,
                MayGoOn = MayStartWithoutOthers(seat.Player),
            });
        }
        if (kicked is not null) update.KickList.Add(ToMessage(kicked));
        foreach (var member in members) member.Push("house.game.update", update);
    }

    internal HouseGame ToMessage()
    {
        var game = new HouseGame
        {
            Uid = roundId,
            HouseUid = Uid,
            Type = (int)Game.Kind,
            Phase = Phase,
            SlotNum = SeatCount,
            BilliardSlotNum = SeatCount,
            ModeType = Mode,
            SceneType = Game.GetGameToPlay(this).SceneType,
            SceneUid = room?.Scene.Uid ?? 0,
            MatchBeginTs = searchBegin,
        };
        Game.AddDetails(this, game);
        return game;
    }

    internal void AddMember(Player member)
    {
        if (!members.Contains(member)) members.Add(member);
        if (KeepsSeatForAwayPlayer(member)) OnAwayPlayerReturned(member);
        if (Phase != Phase.Ready) return;
        var isBack = Party.TryMarkReturned(member);
        // Players watch if they have chosen to, or if no seat is free.
        if (!Party.SpectatesByChoice(member)
            && (Party.HadToSpectate(member) && CountFreeSeatsFor(member) <= 0 || !TryTakeSeat(member, -1))
            && Party.AddSpectator(member))
            ExplainMissingSeat(member);
        if (!isBack) Game.OnPlayerJoined(this, member);
    }

    /// <summary>Adds a player who has watched in another lobby, and keeps watching here.</summary>
    /// <param name="wantsSeat">Whether they get a seat when another player leaves.</param>
    internal void AddSpectator(Player spectator, bool wantsSeat)
    {
        members.Add(spectator);
        if (wantsSeat) Party.AddSpectator(spectator);
        else formerPlayers.Add(spectator);
    }

    /// <summary>Moves on to the next level. Players who are behind or ahead keep their own saved level.</summary>
    internal void AdvanceLevel()
    {
        Level++;
        if (Game.AlwaysNeedsOpponents) return;
        // Without this limit, strangers could take a beginner to levels that are too difficult.
        var progress = new LevelProgress { Level = Math.Min(Level, highestReachedLevel + MaxLevelGain) };
        foreach (var player in HumanPlayers.Where(player => LoadLevelProgress(player).Level == highestReachedLevel).ToList())
            server.Accounts.Save(player.Uid, LevelKey, progress);
    }

    /// <summary>Removes a member who is about to leave, so that they get no more updates.</summary>
    internal void RemoveMember(Player member) => members.Remove(member);

    internal void OnMemberLeft(Player member)
    {
        if (FindSeat(member) is not { IsAway: true }) RemoveFromSeat(member);
        members.Remove(member);
        formerPlayers.Remove(member);
        reasonsToSpectate.Remove(member);
        playersOfferedSeat.Remove(member);
        playersSeekingOpponents.Remove(member);
        foreach (var kicked in members.Where(other => server.Get<Relationships>().AreKeptApart(member, other))) LetPlayAgain(kicked);
        // If a game is about to start, it must not wait for the player who has left.
        if (room is not { } opened) return;
        if (opened.HasBegun)
        {
            // Players who have lost the connection may have come back to the lobby, but not to the game.
            if (opened.Players.Contains(member) && FindSeat(member) is null) RemoveFromGame(opened, member);
        }
        else if (!HasHumanPlayers) EndGame(opened);
        else if (opened.Players.Contains(member)) ReplaceWithResident(member, opened);
    }

    /// <summary>Gives a player a seat, or moves them to another one. Returns whether this was possible.</summary>
    /// <param name="wantedSeat">The number of the seat, or -1 for any seat. With -1, the player gets their previous seat if
    /// possible.</param>
    internal bool TryTakeSeat(Player player, int wantedSeat)
    {
        if (!MayTakeSeat(player)) return false;
        var usual = FindSeatNumber(player) ?? FindFreeSeat(Party.GetLastSeat(player));
        if (((wantedSeat < 0 ? usual : null) ?? FindFreeSeat(wantedSeat)) is not { } number) return false;
        // A player who was ready stays ready when changing seats.
        var seat = FindSeat(player) ?? new Seat(player, server.Clock.Now);
        RemoveFromSeat(player);
        seats[number] = seat;
        seat.IsFixed |= number == wantedSeat || number == Party.GetLastSeat(player);
        formerPlayers.Remove(player);
        if (player is Resident) return true;
        LastSeatChange = server.Clock.Now;
        // Remove residents who look the same as the player. Other residents will take their seats.
        var look = player.CreatePlayerMessage().Avatar;
        foreach (var twin in seats.Where(seat => seat.Value.Player is Resident resident && resident.CreatePlayerMessage().Avatar == look)
            .Select(seat => seat.Key).ToList())
            seats.Remove(twin);
        if (Game.IsPlayedInPairs) FillSeatsWithResidents();
        SeatFriendsTogether();
        return true;
    }

    /// <summary>Changes seats so that friends play on the same side. Players who have chosen their seat keep it.</summary>
    private void SeatFriendsTogether()
    {
        var relationships = HumanPlayers.ToDictionary(player => player, server.Get<Relationships>().GetRelationshipLookup);
        // Start with the last seats, so that players who came early are less likely to move.
        var free = Enumerable.Range(0, SeatCount).Reverse().Where(number => seats.GetValueOrDefault(number) is not { IsFixed: true })
            .ToList();
        var changes = from one in free from other in free where Game.GetTeamOfSeat(one) < Game.GetTeamOfSeat(other) select (one, other);
        while (changes.Any(Helps)) { }

        bool Helps((int One, int Other) change)
        {
            var before = Closeness();
            Change(change);
            if (Closeness() > before) return true;
            Change(change);
            return false;
        }

        void Change((int One, int Other) change)
        {
            seats.Remove(change.One, out var one);
            seats.Remove(change.Other, out var other);
            if (other is not null) seats[change.One] = other;
            if (one is not null) seats[change.Other] = one;
        }

        // A closer relationship counts more than any number of weaker ones.
        int Closeness() => (
            from one in seats from other in seats
            where one.Key != other.Key && Game.GetTeamOfSeat(one.Key) == Game.GetTeamOfSeat(other.Key)
                && relationships.ContainsKey(one.Value.Player)
            select (1 << 4 * (int)relationships[one.Value.Player](other.Value.Player)) - 1).Sum();
    }

    private LevelProgress LoadLevelProgress(Player player) =>
        server.Accounts.Load<LevelProgress>(player.Uid, LevelKey) ?? new LevelProgress();

    internal void RemoveFromSeat(Player player)
    {
        var own = seats.Where(seat => seat.Value.Player == player).Select(seat => seat.Key).ToList();
        foreach (var number in own) seats.Remove(number);
        GetHomeLobby(player).Party.OnRoundLeft(player, server.Clock.Now);
        // When a player leaves a seat, residents wait a while before they take it.
        if (own.Count > 0 && player is not Resident) LastSeatChange = server.Clock.Now;
        if (!HasHumanPlayers) seats.Clear();
        // Stop searching for opponents. Otherwise, the others would play with a stranger instead of the player who has left.
        if (own.Count == 0 || !StopOpponentSearch()) return;
        foreach (var seat in seats.Values) Notices.ShowToast(seat.Player, $"{player.Name}离开了队伍");
    }

    internal void ChangeMode(ModeType mode)
    {
        var players = members.FindAll(member => FindSeat(member) is not null);
        Mode = mode;
        // Clear the seats that don't exist in the new mode. The players who came first keep a seat.
        foreach (var number in seats.Keys.Where(number => number >= SeatCount).ToList()) seats.Remove(number);
        foreach (var late in players.Skip(SeatCount))
        {
            RemoveFromSeat(late);
            ExplainMissingSeat(late);
        }
        foreach (var member in players.Concat(members))
            if (FindSeat(member) is null && !Party.SpectatesByChoice(member)) TryTakeSeat(member, -1);
        SeatFriendsTogether();
    }

    internal bool IsMaster(Player player) => player == Master;

    /// <summary>Tells a player why they must watch the round, as soon as they have arrived there.</summary>
    internal void ExplainInGame(Player spectator, string reason) => reasonsToSpectate[spectator] = reason;

    private void ExplainMissingSeat(Player spectator) => Notices.ShowToast(spectator, $"这个玩法只有{SeatCount}个位置，有人让座你就能玩");

    /// <summary>
    /// Tells the previous and the new master that the master has changed. This waits a moment, because the previous master may be the next
    /// to return from a game.
    /// </summary>
    private void AnnounceNewMaster()
    {
        if (Phase != Phase.Ready || Master == shownMaster) return;
        if (Master is not { } master)
        {
            shownMaster = null;
            return;
        }
        var before = shownMaster;
        server.Clock.RunAfter(AnnouncementDelay, () =>
        {
            if (Phase != Phase.Ready || Master != master || shownMaster != before) return;
            shownMaster = master;
            if (before is null) return;
            Notices.ShowToast(master, "现在由你来决定什么时候开始");
            if (members.Contains(before)) Notices.ShowToast(before, $"现在由{master.Name}来决定什么时候开始");
        });
    }

    /// <summary>
    /// Returns the players who have left a game with someone who is seated here, and are on the way back to this lobby.
    /// </summary>
    private IEnumerable<Player> FindReturningPlayers() =>
        Party.FindReturning(earliestExit: server.Clock.Now - MaxReturnTime).Select(server.Find).OfType<Player>().Where(
            player => player.Scene is not { IsPublic: true }
                && FindSeat(player) is null
                && HumanPlayers.Any(seated => Party.HavePlayedTogether(seated, player))
                && (server.Get<Lobbies>().Find(player) is not { } lobby || (lobby.Party == Party && lobby.Phase != Phase.Gaming)));

    private int? FindSeatNumber(Player player) =>
        seats.Where(seat => seat.Value.Player == player).Select(seat => (int?)seat.Key).FirstOrDefault();

    private int? FindFreeSeat(int wantedSeat) =>
        Game.GetSeatOrder(this)
            .Where(number => wantedSeat < 0 || number == wantedSeat)
            .Where(IsSeatFree)
            .OrderBy(HasInvitedResident)
            .Select(number => (int?)number)
            .FirstOrDefault();

    /// <summary>
    /// Returns whether a seat belongs to a resident whom another seated player has invited. When this player gives up their own seat, the
    /// resident becomes one like any other.
    /// </summary>
    private bool HasInvitedResident(int seatNumber) =>
        seats.GetValueOrDefault(seatNumber)?.Inviter is { } inviter && FindSeat(inviter) is not null;

    /// <summary>Returns whether a player can take a seat, because it's empty or belongs to a resident.</summary>
    private bool IsSeatFree(int seatNumber) => seats.GetValueOrDefault(seatNumber)?.Player is null or Resident;

    internal static HouseGameUser ToMessage(Player player)
    {
        var record = player.CreatePlayerMessage();
        return new HouseGameUser
        {
            Uid = player.Uid,
            Account = player.Account.Name,
            Nickname = record.NickName,
            PhotoUrl = $"avatar:{record.Avatar}",
        };
    }
}
