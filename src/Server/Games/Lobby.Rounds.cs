using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>Starts and ends the games that are played from a lobby.</summary>
public sealed partial class Lobby
{
    private static readonly TimeSpan MaxArrivalTime = TimeSpan.FromSeconds(30);

    /// <summary>Delay before a new spectator is told why they can't play.</summary>
    private static readonly TimeSpan ExplanationDelay = TimeSpan.FromSeconds(2);

    private GameRoom? room;
    private long roundId;

    /// <summary>Only players who have reached exactly this level move up if they win the round.</summary>
    private int highestReachedLevel;

    /// <summary>The player who is leaving the game right now. They must not be sent to the lobby with the others.</summary>
    private Player? leavingPlayer;

    /// <summary>Fills the free seats with residents, and starts the game.</summary>
    internal void StartGame()
    {
        var scenes = server.Get<Scenes>();
        FillSeatsWithResidents();
        roundId = server.Clock.Milliseconds;
        foreach (var seat in seats.Values) seat.Result = null;
        RecordRoundStart();
        var game = Game.GetGameToPlay(this);
        var opened = room = game.OpenRoom();
        var scene = scenes.OpenScene(game.SceneType);
        scene.Get<SceneRound>().Room = opened;
        opened.Initialize(server, this, scene, seats.Values.Select(seat => seat.Player));
        foreach (var resident in opened.Players.OfType<Resident>().ToList()) scenes.Enter(scene, resident);
        Phase = Phase.Gaming;
        PushState();
        server.Clock.RunAfter(MaxArrivalTime, () =>
        {
            if (room == opened && !opened.HasBegun) BeginWithoutMissingPlayers(opened);
        });
    }

    internal bool HasPlayed => roundId > 0;

    /// <summary>Gives an invited resident a free seat, or the seat of an uninvited one. Returns false if there is none.</summary>
    internal bool TrySeatResident(Resident resident, Player inviter)
    {
        if (Phase != Phase.Ready || FindFreeSeat(-1) is not { } number || HasInvitedResident(number)) return false;
        server.Get<Scenes>().Leave(resident);
        resident.Occupation = server.Get<Lobbies>();
        seats[number] = new Seat(resident, server.Clock.Now) { Inviter = inviter };
        SeatFriendsTogether();
        PushState();
        return true;
    }

    internal void FillSeatsWithResidents()
    {
        while (TryFillSeatWithResident()) { }
    }

    internal bool TryFillSeatWithResident()
    {
        if (seats.Count >= SeatCount) return false;
        var resident = Game.InviteResident(this);
        resident.Occupation = server.Get<Lobbies>();
        seats[Enumerable.Range(0, SeatCount).First(number => !seats.ContainsKey(number))] = new Seat(resident, server.Clock.Now);
        return true;
    }

    internal void OnPlayerEnteredGame(GameRoom gameRoom, Player player)
    {
        if (gameRoom != room) return;
        if (reasonsToSpectate.Remove(player, out var reason))
            server.Clock.RunAfter(ExplanationDelay, () => Notices.ShowToast(player, reason));
        Party.AddSpectator(player);
        if (gameRoom.HasBegun) gameRoom.OnPlayerArrived(player);
        else if (gameRoom.Players.All(expected => expected.Scene == gameRoom.Scene)) gameRoom.StartGame();
    }

    internal void OnPlayerLeftGame(GameRoom gameRoom, Player player)
    {
        if (gameRoom != room) return;
        if (player.IsLoggedOut && FindSeat(player) is { } seat && gameRoom.KeepsPlaceAfterDisconnect(player))
            KeepSeatOfAwayPlayer(gameRoom, player, seat);
        else RemoveFromGame(gameRoom, player);
    }

    /// <summary>Ends invitations to this lobby's members, because they are about to play. Postponed invitations stay open.</summary>
    internal void EndInvitationsToMembers() => server.Get<Invitations>().End(
        invitation =>
            invitation is LobbyInvitation { IsDelivered: true, IsPostponed: false } && members.Contains(invitation.To), InvitationEnd.Busy);

    /// <summary>Marks a player as ready for the next round, and shows this to the others.</summary>
    internal void MarkAsReady(Player player)
    {
        if (FindSeat(player) is not { IsReady: false } seat) return;
        playersOfferedSeat.Remove(player);
        seat.SetReady(true, server.Clock.Now);
        PushState();
    }

    internal void ShowResults(IEnumerable<GameResult> results)
    {
        foreach (var seat in seats.Values) seat.SetReady(seat.Player is Resident, server.Clock.Now);
        foreach (var result in results)
            if (seats.Values.FirstOrDefault(seat => seat.Player.Uid == result.Uid) is { } seat) seat.Result = result;
        foreach (var member in members) GetHomeLobby(member).Party.OnRoundLeft(member, server.Clock.Now);
        Phase = Phase.Settlement;
        PushState();
    }

    internal void StartNextRound()
    {
        EndInvitationsToMembers();
        RecordRoundStart();
        roundId = server.Clock.Milliseconds;
        Phase = Phase.Gaming;
        PushState();
    }

    /// <summary>Called at the start of a round. Remembers who plays and their highest level, and strengthens their relationships.</summary>
    private void RecordRoundStart()
    {
        foreach (var party in members.GroupBy(member => GetHomeLobby(member).Party))
            party.Key.OnRoundStarted(
                party, member => FindSeatNumber(member) ?? -1, isFull: seats.Values.All(seat => seat.Player is not Resident));
        highestReachedLevel = Math.Min(Level, HumanPlayers.Select(player => LoadLevelProgress(player).Level).DefaultIfEmpty().Max());
        foreach (var party in HumanPlayers.GroupBy(GetHomeLobby))
            server.Get<Relationships>().StrengthenRelationship([.. party], Relationship.Played);
    }

    /// <summary>Ends the game and opens the lobby again. Players who have agreed to another round stay ready for it.</summary>
    /// <param name="isOverdue">Whether the time to vote on a rematch is up. If so, the next game can start without undecided
    /// players.</param>
    internal void EndGame(GameRoom gameRoom, bool isOverdue = false)
    {
        if (gameRoom != room) return;
        var begin = DateTimeOffset.FromUnixTimeMilliseconds(roundId);
        foreach (var lobby in new[] { this, opponentLobby }) lobby?.Party.OnRoundEnded(begin, server.Clock.Now);
        gameRoom.SendOthersToLobby(leavingPlayer);
        foreach (var seat in seats.Values.Where(seat => seat.IsAway).ToList()) RemoveFromSeat(seat.Player);
        Game.OnClosed(this);
        room = null;
        gameRoom.StopTimers();
        gameRoom.Scene.Get<SceneRound>().Room = null;
        foreach (var resident in gameRoom.Scene.Players.OfType<Resident>().ToList()) server.Get<Scenes>().Leave(resident);
        foreach (var resident in seats.Where(seat => seat.Value.Player is Resident).Select(seat => seat.Key).ToList())
            seats.Remove(resident);
        var hasResult = Phase == Phase.Settlement;
        foreach (var seat in seats.Values)
            if (!hasResult || !(seat.IsReady || isOverdue)) seat.SetReady(false, server.Clock.Now);
        SeparateTeams();
        Phase = Phase.Ready;
        LastSeatChange = server.Clock.Now;
        PushState();
    }

    /// <summary>Starts the game without players who haven't arrived in time. Residents take their places.</summary>
    private void BeginWithoutMissingPlayers(GameRoom gameRoom)
    {
        foreach (var missing in gameRoom.Players.Where(player => player.Scene != gameRoom.Scene).ToList())
            ReplaceWithResident(missing, gameRoom);
        if (!gameRoom.HasHumanPlayers || seats.Count == 0) EndGame(gameRoom);
        else if (!gameRoom.HasBegun) gameRoom.StartGame();
    }

    /// <summary>Lets a resident take the place of a player who has not arrived, or who has left before the start.</summary>
    private void ReplaceWithResident(Player player, GameRoom gameRoom)
    {
        RemoveFromSeat(player);
        if (seats.Count == 0) return;
        var resident = server.Get<Residents>().ChooseResidentForMiniGame(gameRoom.Players);
        resident.Occupation = server.Get<Lobbies>();
        gameRoom.ReplacePlayer(player, resident);
        TryTakeSeat(resident, -1);
        server.Get<Scenes>().Enter(gameRoom.Scene, resident);
    }
}
