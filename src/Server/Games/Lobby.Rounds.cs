using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>The rounds that are played from a lobby.</summary>
public sealed partial class Lobby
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
        foreach (var party in members.GroupBy(member => HomeLobbyOf(member).Party))
            party.Key.Begin(party, member => NumberOf(member) ?? -1, isFull: seats.Values.All(seat => seat.Player is not Resident));
        NotePlayers();
        var game = Game.For(this);
        var opened = room = game.OpenRoom();
        var scene = scenes.Open(game.SceneType);
        scene.Get<SceneRound>().Room = opened;
        opened.Open(server, this, scene, seats.Values.Select(seat => seat.Player));
        foreach (var resident in opened.Players.OfType<Resident>().ToList()) scenes.Enter(scene, resident);
        Phase = Phase.Gaming;
        PushState();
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
        guest.Occupation = server.Get<Lobbies>();
        seats[number] = new Seat(guest, server.Clock.Now) { IsChosen = true };
        SeatFriendsTogether();
        PushState();
        return true;
    }

    internal void FillSeats()
    {
        while (FillSeat()) { }
    }

    /// <summary>A resident sits down, ready, where nobody does.</summary>
    internal bool FillSeat()
    {
        if (seats.Count >= SeatCount) return false;
        var guest = Game.Invite(this);
        guest.Occupation = server.Get<Lobbies>();
        seats[Enumerable.Range(0, SeatCount).First(number => !seats.ContainsKey(number))] = new Seat(guest, server.Clock.Now);
        return true;
    }

    internal void OnCame(GameRoom into, Player player)
    {
        if (into != room) return;
        if (playersLeftOut.Remove(player)) server.Clock.After(LookTime, () => ExplainSpectating(player));
        Party.AddSpectator(player);
        if (into.HasBegun) into.Come(player);
        else if (into.Players.All(expected => expected.Scene == into.Scene)) into.BeginNow();
    }

    internal void OnLeft(GameRoom from, Player player)
    {
        if (from != room) return;
        if (player.IsCutOff && from.WaitsFor(player)) KeepSeat(from, player);
        else GiveUpAwaySeat(from, player);
    }

    /// <summary>Whoever was asked elsewhere meanwhile plays here. Who has asked their friend to wait a moment may still come afterwards.</summary>
    internal void DeclineInvitations() => server.Get<Invitations>().End(
        invitation =>
            invitation is LobbyInvitation { IsDelivered: true, IsPostponed: false } && members.Contains(invitation.To), InvitationEnd.Busy);

    /// <summary>A player would play on: the others see whom they wait for.</summary>
    internal void SetReady(Player player)
    {
        if (SeatOf(player) is not { IsReady: false } seat) return;
        playersOfferedSeat.Remove(player);
        seat.GetReady(true, server.Clock.Now);
        PushState();
    }

    internal void Settle(IEnumerable<GameResult> results)
    {
        foreach (var seat in seats.Values) seat.GetReady(seat.Player is Resident, server.Clock.Now);
        foreach (var result in results)
            if (seats.Values.FirstOrDefault(seat => seat.Player.Uid == result.Uid) is { } seat) seat.Result = result;
        Phase = Phase.Settlement;
        PushState();
    }

    internal void PlayOn()
    {
        DeclineInvitations();
        NotePlayers();
        round = server.Clock.Milliseconds;
        Phase = Phase.Gaming;
        PushState();
    }

    /// <summary>Who plays this round: from one lobby they belong together from now on, and one of them has come furthest.</summary>
    private void NotePlayers()
    {
        furthest = Math.Min(Level, HumanPlayers.Select(player => ProgressOf(player).Level).DefaultIfEmpty().Max());
        foreach (var party in HumanPlayers.GroupBy(HomeLobbyOf)) server.Get<Relationships>().Strengthen([.. party], Relationship.Played);
    }

    /// <summary>The game is over, and the lobby opens again. Players who have agreed to another round stay ready for it.</summary>
    /// <param name="isOverdue">Whether the others have waited long enough for those who have not agreed.</param>
    internal void Close(GameRoom over, bool isOverdue = false)
    {
        if (over != room) return;
        over.SendBack(leaver);
        foreach (var seat in seats.Values.Where(seat => seat.IsAway).ToList()) LeaveSeat(seat.Player);
        Game.OnClosed(this);
        room = null;
        over.StopTimers();
        over.Scene.Get<SceneRound>().Room = null;
        foreach (var resident in over.Scene.Players.OfType<Resident>().ToList()) server.Get<Scenes>().Leave(resident);
        foreach (var resident in seats.Where(seat => seat.Value.Player is Resident).Select(seat => seat.Key).ToList())
            seats.Remove(resident);
        var hasResult = Phase == Phase.Settlement;
        foreach (var seat in seats.Values)
            if (!hasResult || !(seat.IsReady || isOverdue)) seat.GetReady(false, server.Clock.Now);
        SplitOpponents();
        Phase = Phase.Ready;
        LastMove = server.Clock.Now;
        PushState();
    }

    /// <summary>Nobody waits any longer for who has not come.</summary>
    private void BeginWithout(GameRoom opened)
    {
        foreach (var missing in opened.Players.Where(player => player.Scene != opened.Scene).ToList()) ReplaceByResident(missing, opened);
        if (!opened.HasHumanPlayers || seats.Count == 0) Close(opened);
        else if (!opened.HasBegun) opened.BeginNow();
    }

    /// <summary>A resident takes the place of somebody who has not come, or has gone before the beginning.</summary>
    private void ReplaceByResident(Player missing, GameRoom opened)
    {
        LeaveSeat(missing);
        if (seats.Count == 0) return;
        var other = server.Get<Residents>().Invite(opened.Players);
        other.Occupation = server.Get<Lobbies>();
        opened.Replace(missing, other);
        Sit(other, -1);
        server.Get<Scenes>().Enter(opened.Scene, other);
    }
}
