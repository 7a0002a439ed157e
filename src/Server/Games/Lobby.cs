using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>A lobby of a party: who is there, who sits where, and whether they play.</summary>
public sealed partial class Lobby
{
    /// <summary>So long everybody waits for the others: a line that stood still brings all by then that was pressed meanwhile.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(28);

    private readonly ParkServer server;
    private readonly List<Player> members = [];
    private readonly SortedDictionary<int, Seat> seats = [];

    /// <summary>Those who have given up their seat, or had to, and have not sat here since.</summary>
    private readonly HashSet<Player> formerPlayers = [];

    /// <summary>Those without whom a round has begun, until they are there to watch it.</summary>
    private readonly HashSet<Player> playersLeftOut = [];

    /// <summary>Spectators for whom the others have gone back to the lobby, and who have not been ready since.</summary>
    private readonly HashSet<Player> playersOfferedSeat = [];

    /// <summary>Who was sent off may try once more.</summary>
    private readonly RateLimit<long> rests;

    /// <summary>Who decides, and how many need not wait any longer, as everybody was told last.</summary>
    private Player? shownMaster;
    private int toldTired;

    /// <param name="before">Where its party still plays, or has no place any more: they go on here as they were there.</param>
    internal Lobby(ParkServer server, long uid, string channel, MiniGame game, Lobby? before = null)
    {
        this.server = server;
        rests = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(30), atOnce: 2);
        Uid = uid;
        Channel = channel;
        Game = game;
        LastMove = server.Clock.Now;
        Party = before?.Party ?? new Party();
        if (before is not null) (Mode, Level) = (before.Mode, before.Level);
    }

    public long Uid { get; }

    public MiniGame Game { get; }

    public IReadOnlyDictionary<int, Seat> Seats => seats;

    public Phase Phase { get; private set; } = Phase.Ready;

    public ModeType Mode { get; private set; }

    /// <summary>The room of the host app that it belongs to; empty for one where anybody may come in.</summary>
    internal string Channel { get; }

    internal IReadOnlyList<Player> Members => members;

    /// <summary>Where its members hear each other, in the lobby and in the game.</summary>
    internal string VoiceRoom => $"house {Uid}";

    /// <summary>In a game of levels: the one that comes next.</summary>
    internal int Level { get; set; } = 1;

    private string LevelKey => $"level {Game.Kind}";

    /// <summary>The round that is played now.</summary>
    internal GameRoom? Room => room;

    internal Party Party { get; }

    /// <summary>When a player last sat down or got up, or a round ended.</summary>
    internal DateTimeOffset LastMove { get; private set; }

    private int ImpatientCount => members.Count(MayStopWaiting);

    /// <summary>So many could still sit down; residents make room.</summary>
    internal int FreeSeatCount => Phase == Phase.Ready ? Game.OrderOf(this).Count(IsSeatFree) : 0;

    internal bool HasHumanPlayers => HumanPlayers.Any();

    private int SeatCount => Game.SeatsOf(this);

    /// <summary>
    /// The first who came and sits decides what is played, and when; whoever comes back from a game, as before it. Who lets the others wait
    /// need not lose that: they go on without them.
    /// </summary>
    private Player? Master => members.Where(member => SeatOf(member) is not null).MinBy(Party.RankOf);

    public Seat? SeatOf(Player player) => seats.Values.FirstOrDefault(seat => seat.Player == player);

    /// <summary>So many places are left for a player once all have come who are on their way back, or have been called.</summary>
    internal int FreeSeatCountFor(Player player) =>
        FreeSeatCount - Party.Returning.Count(uid => uid != player.Uid && IsArriving(uid))
            - server.Get<LobbyInvitations>().CountInvitees(this, player);

    /// <summary>
    /// Who has only come to get up again has nothing to do with those who sit there, unless they are friends or belong together.
    /// </summary>
    internal bool MayHear(Player player) => !formerPlayers.Contains(player) || HumanPlayers.Any(
        other => other != player && server.Get<Relationships>().Between(player, other) > Relationship.None);

    /// <summary>
    /// Returns the player and everybody who has to stay at one table with them, in order of arrival: friends, players of this lobby's rounds,
    /// and those who belong to them in turn.
    /// </summary>
    /// <param name="newcomer">Somebody who joins the player. A friend of the newcomer whom the player knows as well also stays.</param>
    internal List<Player> CompanionsOf(Player player, Player newcomer)
    {
        List<Player> circle = [player];
        var newTies = server.Get<Relationships>().RelationshipsOf(newcomer);
        for (var i = 0; i < circle.Count; i++)
        {
            var relationships = server.Get<Relationships>().RelationshipsOf(circle[i]);
            circle.AddRange(HumanPlayers.Except(circle).Where(
                other => relationships(other) >= Relationship.Friends
                    || Party.HavePlayedTogether(circle[i], other)
                    || (relationships(other) > Relationship.None && newTies(other) >= Relationship.Friends)).ToList());
        }
        return members.FindAll(circle.Contains);
    }

    /// <summary>The players who sit here.</summary>
    internal IEnumerable<Player> HumanPlayers => seats.Values.Select(seat => seat.Player).Where(player => player is not Resident);

    /// <summary>Who was sent off again and again watches for a while.</summary>
    internal bool MaySit(Player player) => rests.Allows(player.Uid);

    /// <summary>Who has been ready for long need not wait any longer: neither for who isn't, nor for who would have to begin.</summary>
    internal bool MayStopWaiting(Player player) => Phase == Phase.Ready && SeatOf(player) is { IsReady: true } seat && HasWaited(seat);

    /// <summary>The master wants somebody to get up, who may watch.</summary>
    internal void Kick(Player player)
    {
        if (Master is { } master) server.Get<Relationships>().KeepApart(master.Uid, player.Uid);
        GiveUpSeat(player);
        rests.AddUse(player.Uid);
        PushState(kicked: player);
    }

    /// <summary>The player gets up, and watches the next round unless they sit down again.</summary>
    internal void GiveUpSeat(Player player)
    {
        LeaveSeat(player);
        Party.ForgetSeat(player);
        formerPlayers.Add(player);
        GiveSeatToSpectator($"{player.Name}让座了", except: player);
    }

    /// <summary>Nobody waits any longer: who has let the others wait watches a round, and whoever has just come plays at once.</summary>
    internal void StopWaitingForUnready()
    {
        foreach (var late in seats.Values.Where(seat => !seat.IsReady && HasWaited(seat)).Select(seat => seat.Player).ToList())
        {
            // A player who waits for a friend among strangers goes on waiting at a table of their own.
            if (server.Get<LobbyInvitations>().FindInvitees(late).FirstOrDefault() is { } friend && CompanionsOf(late, friend) is [_])
            {
                server.Get<Lobbies>().MoveToOwnLobby(late, friend, isCalled: true);
                continue;
            }
            LeaveSeat(late);
            // They may have a seat again after this round.
            Party.AddSpectator(late);
            GiveSeatToSpectator($"{late.Name}不在", except: late);
            if (Game.CanBeWatched) playersLeftOut.Add(late);
            else ExplainSpectating(late);
        }
        foreach (var seat in seats.Values.Where(seat => !seat.IsReady)) seat.GetReady(true, server.Clock.Now);
    }

    /// <summary>Gives a seat that has become free to a spectator who would like to play.</summary>
    /// <param name="why">What the spectator reads about the player who had it.</param>
    internal void GiveSeatToSpectator(string why, Player except)
    {
        if (Phase != Phase.Ready) return;
        var next = members.Find(member => member != except && SeatOf(member) is null && Party.WantedSeat(member));
        if (next is not null && FreeSeatCountFor(next) > 0 && Sit(next, -1)) Notices.ShowToast(next, $"{why}，这一局你来玩吧");
    }

    /// <summary>
    /// Chooses a friend of the players who watches, would like to play and could have the seat of a resident; null if there is none. Each is chosen
    /// once until they are ready for a round, because the others don't want to go back to the lobby again and again for a friend who is away.
    /// </summary>
    internal Player? ChooseSpectatorToPlay()
    {
        if (seats.Values.All(seat => seat is not { Player: Resident, IsChosen: false })) return null;
        var found = members.Find(
            member => SeatOf(member) is null
                && Party.WantedSeat(member)
                && !formerPlayers.Contains(member)
                && !playersOfferedSeat.Contains(member)
                && HumanPlayers.Any(player => server.Get<Relationships>().Between(member, player) >= Relationship.Friends));
        if (found is not null) playersOfferedSeat.Add(found);
        return found;
    }

    /// <summary>Who need not wait any longer sees the button for it.</summary>
    internal void PushMayStopWaiting()
    {
        if (toldTired != ImpatientCount) PushState();
    }

    private bool HasWaited(Seat seat) => server.Clock.Now - seat.Since >= Patience;

    /// <summary>Tells everybody how the lobby stands.</summary>
    public void PushState(Player? kicked = null)
    {
        toldTired = ImpatientCount;
        ShowNewMaster();
        var watchers = members.FindAll(member => SeatOf(member) is null && MayHear(member));
        var update = new SCHouseGameUpdate
        {
            GameData = Describe(),
            WatcherUids = { watchers.Select(member => member.Uid) },
            Watchers = { watchers.Select(member => member.Name) },
        };
        foreach (var (number, seat) in seats)
        {
            update.Players.Add(new HouseGamePlayer
            {
                User = Describe(seat.Player),
                IsReady = seat.IsReady && !(Phase == Phase.Settlement && server.Get<LobbyInvitations>().HasPendingInvitation(seat.Player)),
                IsMaster = seat.Player == Master,
                SlotId = number,
                Rank = seat.Result?.Rank ?? 0,
                Score = seat.Result?.Score ?? 0,
                Award = seat.Result?.Award ?? 0,
                IsAi = seat.Player is Resident ? 1 : 0,
                MayGoOn = MayStopWaiting(seat.Player),
            });
        }
        if (kicked is not null) update.KickList.Add(Describe(kicked));
        foreach (var member in members) member.Push("house.game.update", update);
    }

    internal HouseGame Describe()
    {
        var game = new HouseGame
        {
            Uid = round,
            HouseUid = Uid,
            Type = (int)Game.Kind,
            Phase = Phase,
            SlotNum = SeatCount,
            BilliardSlotNum = SeatCount,
            ModeType = Mode,
            SceneType = Game.For(this).SceneType,
            SceneUid = room?.Scene.Uid ?? 0,
            MatchBeginTs = searchBegin,
        };
        Game.Describe(this, game);
        return game;
    }

    internal void Add(Player member)
    {
        // Whoever opens the lobby goes on where they have come to, but friends where they were; who plays against others begins with them.
        if (members.Count == 0 && !Game.IsAgainstOthers && !Party.Returning.Any(IsArriving)) Level = ProgressOf(member).Level;
        if (!members.Contains(member)) members.Add(member);
        if (KeepsSeatFor(member)) OnAwayPlayerReturned(member);
        if (Phase != Phase.Ready) return;
        var isBack = Party.OnReturned(member);
        // Who has watched leaves the players their seats; who finds none watches until somebody goes.
        if (!Party.SpectatesByChoice(member)
            && (Party.WantedSeat(member) && FreeSeatCountFor(member) <= 0 || !Sit(member, -1))
            && Party.AddSpectator(member))
            ExplainMissingSeat(member);
        if (!isBack) Game.OnCame(this, member);
    }

    /// <summary>
    /// The level is won; those whose next one it was need not play it again on another day. Who has only helped a friend who is further on
    /// goes on where they were. Without such a friend it is their own, however they have come to it.
    /// </summary>
    internal void WinLevel()
    {
        Level++;
        if (Game.IsAgainstOthers) return;
        foreach (var player in HumanPlayers.Where(player => ProgressOf(player).Level == furthest).ToList())
            server.Accounts.Save(player.Uid, LevelKey, new LevelProgress { Level = Level });
    }

    /// <summary>Whoever is about to go hears nothing of what comes of it: on a slow line they are elsewhere by then.</summary>
    internal void RemoveMember(Player member) => members.Remove(member);

    internal void OnMemberLeft(Player member)
    {
        if (SeatOf(member) is not { IsAway: true }) LeaveSeat(member);
        members.Remove(member);
        formerPlayers.Remove(member);
        playersLeftOut.Remove(member);
        playersOfferedSeat.Remove(member);
        // On the way into a game nobody waits for who has gone.
        if (room is not { HasBegun: false } opened) return;
        if (!HasHumanPlayers) Close(opened);
        else if (opened.Players.Contains(member)) ReplaceByResident(member, opened);
    }

    /// <summary>Gives a player a seat, or another one.</summary>
    /// <param name="wanted">-1 for any: who has or had one gets it, as friends who come back from a game want to stay side by side.</param>
    /// <returns>False when it is taken, or the player may not sit down yet.</returns>
    internal bool Sit(Player player, int wanted)
    {
        if (!MaySit(player)) return false;
        var usual = NumberOf(player) ?? FindSeat(Party.LastSeatOf(player));
        if (((wanted < 0 ? usual : null) ?? FindSeat(wanted)) is not { } number) return false;
        // Whoever only moves over is as ready as before.
        var seat = SeatOf(player) ?? new Seat(player, server.Clock.Now);
        LeaveSeat(player);
        seats[number] = seat;
        seat.IsKept |= number == wanted || number == Party.LastSeatOf(player);
        formerPlayers.Remove(player);
        if (player is Resident) return true;
        LastMove = server.Clock.Now;
        // A resident who looks like the player makes way for another.
        var look = player.Describe().Avatar;
        foreach (var twin in seats.Where(seat => seat.Value.Player is Resident resident && resident.Describe().Avatar == look)
            .Select(seat => seat.Key).ToList())
            seats.Remove(twin);
        if (Game.NeedsPartner) FillSeats();
        SeatFriendsTogether();
        return true;
    }

    /// <summary>Who was only put on their seat changes it when that brings those to one side who belong together.</summary>
    private void SeatFriendsTogether()
    {
        var relationships = HumanPlayers.ToDictionary(player => player, server.Get<Relationships>().RelationshipsOf);
        // Whoever was first here moves last.
        var free = Enumerable.Range(0, SeatCount).Reverse().Where(number => seats.GetValueOrDefault(number) is not { IsKept: true })
            .ToList();
        var changes = from one in free from other in free where Game.SideOf(one) < Game.SideOf(other) select (one, other);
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

        // However many others they would meet, the closest stay together.
        int Closeness() => (
            from one in seats from other in seats
            where one.Key != other.Key && Game.SideOf(one.Key) == Game.SideOf(other.Key) && relationships.ContainsKey(one.Value.Player)
            select (1 << 4 * (int)relationships[one.Value.Player](other.Value.Player)) - 1).Sum();
    }

    private LevelProgress ProgressOf(Player player) => server.Accounts.Load<LevelProgress>(player.Uid, LevelKey) ?? new LevelProgress();

    internal void LeaveSeat(Player player)
    {
        var own = seats.Where(seat => seat.Value.Player == player).Select(seat => seat.Key).ToList();
        foreach (var number in own) seats.Remove(number);
        // Who stands already keeps nobody waiting.
        if (own.Count > 0 && player is not Resident) LastMove = server.Clock.Now;
        if (!HasHumanPlayers) seats.Clear();
        // Whoever searches with a friend doesn't play beside a stranger.
        if (own.Count == 0 || !StopSearch()) return;
        foreach (var seat in seats.Values) Notices.ShowToast(seat.Player, $"{player.Name}离开了队伍");
    }

    internal void Change(ModeType mode)
    {
        var players = members.FindAll(member => SeatOf(member) is not null);
        Mode = mode;
        // Who sits on a place that this mode doesn't have gets up; with too few places, those who came first play.
        foreach (var number in seats.Keys.Where(number => number >= SeatCount).ToList()) seats.Remove(number);
        foreach (var late in players.Skip(SeatCount))
        {
            LeaveSeat(late);
            ExplainMissingSeat(late);
        }
        foreach (var member in players.Concat(members))
            if (SeatOf(member) is null && !Party.SpectatesByChoice(member)) Sit(member, -1);
        SeatFriendsTogether();
    }

    internal bool IsMaster(Player player) => player == Master;

    private static void ExplainSpectating(Player late) => Notices.ShowToast(late, "大家等了你一会儿，这一局你先观战吧");

    private void ExplainMissingSeat(Player watcher) => Notices.ShowToast(watcher, $"这个玩法只有{SeatCount}个位置，有人让座你就能玩");

    /// <summary>Whoever decides from now on reads it, and so does who did until now.</summary>
    private void ShowNewMaster()
    {
        if (Phase != Phase.Ready || Master == shownMaster) return;
        if (shownMaster is { } before && Master is { } master)
        {
            Notices.ShowToast(master, "现在由你来决定什么时候开始");
            if (members.Contains(before)) Notices.ShowToast(before, $"现在由{master.Name}来决定什么时候开始");
        }
        shownMaster = Master;
    }

    /// <summary>The round is over for this player, who is neither here yet nor somewhere else.</summary>
    private bool IsArriving(long uid) =>
        server.Find(uid) is { Scene: not { IsPublic: true } } player
            && SeatOf(player) is null
            && (server.Get<Lobbies>().Find(player) is not { } lobby || (lobby.Party == Party && lobby.Phase != Phase.Gaming));

    private int? NumberOf(Player player) =>
        seats.Where(seat => seat.Value.Player == player).Select(seat => (int?)seat.Key).FirstOrDefault();

    private int? FindSeat(int wanted) =>
        Game.OrderOf(this)
            .Where(number => wanted < 0 || number == wanted)
            .Where(IsSeatFree)
            .OrderBy(number => seats.GetValueOrDefault(number) is { IsChosen: true })
            .Select(number => (int?)number)
            .FirstOrDefault();

    /// <summary>Nobody has this seat, or only a resident keeps it warm.</summary>
    private bool IsSeatFree(int number) => seats.GetValueOrDefault(number)?.Player is null or Resident;

    internal static HouseGameUser Describe(Player player)
    {
        var record = player.Describe();
        return new HouseGameUser
        {
            Uid = player.Uid,
            Account = player.Account.Name,
            Nickname = record.NickName,
            PhotoUrl = $"avatar:{record.Avatar}",
        };
    }
}
