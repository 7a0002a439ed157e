using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>The rounds that are played from a lobby.</summary>
public sealed partial class House
{
    private static readonly TimeSpan LongestWay = TimeSpan.FromSeconds(30);

    /// <summary>Whoever has just come sees where they are first.</summary>
    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(2);

    private GameRoom? room;
    private long round;

    /// <summary>Up to which of the levels to this one somebody had come who began the round.</summary>
    private int furthest;

    /// <summary>Who is on their way out of the game; nobody sends them back.</summary>
    private Player? leaver;

    /// <summary>Fills the seats that are left with residents and sends everybody into the game.</summary>
    internal void Start()
    {
        var scenes = server.Get<Scenes>();
        FillSeats();
        round = server.Clock.Milliseconds;
        foreach (var seat in seats.Values) seat.Result = null;
        foreach (var party in members.GroupBy(member => HomeOf(member).Party))
            party.Key.Begin(party, member => NumberOf(member) ?? -1, isFull: seats.Values.All(seat => seat.Player is not Resident));
        NotePlayers();
        var game = Game.For(this);
        var opened = room = game.OpenRoom();
        var scene = scenes.Open(game.SceneType);
        scene.Get<GameTable>().Room = opened;
        opened.Open(server, this, scene, seats.Values.Select(seat => seat.Player));
        foreach (var resident in opened.Players.OfType<Resident>().ToList()) scenes.Enter(scene, resident);
        Phase = Phase.Gaming;
        Tell();
        server.Clock.After(LongestWay, () =>
        {
            if (room == opened && !opened.HasBegun) BeginWithout(opened);
        });
    }

    internal bool HasPlayed => round > 0;

    /// <summary>A resident whom a player wants here takes a seat that is left, or that of another one.</summary>
    /// <returns>False when only players sit here, and residents whom they have chosen.</returns>
    internal bool Seat(Resident guest)
    {
        if (Phase != Phase.Ready || FindSeat(-1) is not { } number || seats.GetValueOrDefault(number) is { IsChosen: true }) return false;
        server.Get<Scenes>().Leave(guest);
        guest.Occupation = server.Get<Houses>();
        seats[number] = new Seat(guest, server.Clock.Now) { IsChosen = true };
        BringTogether();
        Tell();
        return true;
    }

    internal void FillSeats()
    {
        while (FillSeat()) { }
    }

    /// <summary>A resident sits down, ready, where nobody does.</summary>
    internal bool FillSeat()
    {
        if (seats.Count >= Count) return false;
        var guest = Game.Invite(this);
        guest.Occupation = server.Get<Houses>();
        seats[Enumerable.Range(0, Count).First(number => !seats.ContainsKey(number))] = new Seat(guest, server.Clock.Now);
        return true;
    }

    internal void OnCame(GameRoom into, Player player)
    {
        if (into != room) return;
        if (missed.Remove(player)) server.Clock.After(LookTime, () => TellWhyTheyWatch(player));
        Party.Come(player);
        if (into.HasBegun) into.Come(player);
        else if (into.Players.All(expected => expected.Scene == into.Scene)) into.BeginNow();
    }

    internal void OnLeft(GameRoom from, Player player)
    {
        if (from != room) return;
        if (player.IsCutOff && from.WaitsFor(player)) Await(from, player);
        else Drop(from, player);
    }

    /// <summary>Whoever was asked elsewhere meanwhile plays here. Who has asked their friend to wait a moment may still come afterwards.</summary>
    internal void TurnDownCalls() => server.Get<Questions>().End(
        question => question is LobbyInvitation { IsHeard: true, IsPutOff: false } && members.Contains(question.To), Denial.Busy);

    /// <summary>A player would play on: the others see whom they wait for.</summary>
    internal void Agree(Player player)
    {
        if (SeatOf(player) is not { IsReady: false } seat) return;
        offered.Remove(player);
        seat.GetReady(true, server.Clock.Now);
        Tell();
    }

    internal void Settle(IEnumerable<GameResult> results)
    {
        foreach (var seat in seats.Values) seat.GetReady(seat.Player is Resident, server.Clock.Now);
        foreach (var result in results)
            if (seats.Values.FirstOrDefault(seat => seat.Player.Uid == result.Uid) is { } seat) seat.Result = result;
        Phase = Phase.Settlement;
        Tell();
    }

    internal void PlayOn()
    {
        TurnDownCalls();
        NotePlayers();
        round = server.Clock.Milliseconds;
        Phase = Phase.Gaming;
        Tell();
    }

    /// <summary>Who plays this round: from one lobby they belong together from now on, and one of them has come furthest.</summary>
    private void NotePlayers()
    {
        furthest = Math.Min(Level, Guests.Select(player => ProgressOf(player).Level).DefaultIfEmpty().Max());
        foreach (var party in Guests.GroupBy(HomeOf)) server.Get<Ties>().Join([.. party], Tie.Played);
    }

    /// <summary>The game is over, and the lobby opens again. Players who have agreed to another round stay ready for it.</summary>
    /// <param name="isOverdue">Whether the others have waited long enough for those who have not agreed.</param>
    internal void Close(GameRoom over, bool isOverdue = false)
    {
        if (over != room) return;
        over.SendBack(leaver);
        foreach (var seat in seats.Values.Where(seat => seat.IsAway).ToList()) GetUp(seat.Player);
        Game.OnClosed(this);
        room = null;
        over.StopTimers();
        over.Scene.Get<GameTable>().Room = null;
        foreach (var resident in over.Scene.Players.OfType<Resident>().ToList()) server.Get<Scenes>().Leave(resident);
        foreach (var resident in seats.Where(seat => seat.Value.Player is Resident).Select(seat => seat.Key).ToList())
            seats.Remove(resident);
        var hasResult = Phase == Phase.Settlement;
        foreach (var seat in seats.Values)
            if (!hasResult || !(seat.IsReady || isOverdue)) seat.GetReady(false, server.Clock.Now);
        Part();
        Phase = Phase.Ready;
        LastMove = server.Clock.Now;
        Tell();
    }

    /// <summary>Nobody waits any longer for who has not come.</summary>
    private void BeginWithout(GameRoom opened)
    {
        foreach (var missing in opened.Players.Where(player => player.Scene != opened.Scene).ToList()) PlayFor(missing, opened);
        if (!opened.HasGuests || seats.Count == 0) Close(opened);
        else if (!opened.HasBegun) opened.BeginNow();
    }

    /// <summary>A resident takes the place of somebody who has not come, or has gone before the beginning.</summary>
    private void PlayFor(Player missing, GameRoom opened)
    {
        GetUp(missing);
        if (seats.Count == 0) return;
        var other = server.Get<Residents>().Invite(opened.Players);
        other.Occupation = server.Get<Houses>();
        opened.Replace(missing, other);
        Sit(other, -1);
        server.Get<Scenes>().Enter(opened.Scene, other);
    }
}
