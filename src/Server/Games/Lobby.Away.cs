/*
 * A lost connection marks the seat as away and starts a timer that ends in the same removal as an
 * ordinary departure. A return puts a new Seat under the old number, so the timer no longer finds
 * its seat and does nothing. Removal may itself end the game.
 */
namespace Server;

/// <summary>Keeps the seats of players who lose the connection during a round, so that they can come back.</summary>
public sealed partial class Lobby
{
    private static readonly TimeSpan MaxAwayTime = TimeSpan.FromMinutes(1);

    internal IEnumerable<Player> AwayPlayers => seats.Values.Where(seat => seat.IsAway).Select(seat => seat.Player);

    internal bool KeepsSeatForAwayPlayer(Player player) => FindSeatOfAwayPlayer(player) is not null;

    private Seat? FindSeatOfAwayPlayer(Player player) => seats.Values.FirstOrDefault(seat => seat.IsAway && seat.Player.Uid == player.Uid);

    private void KeepSeatOfAwayPlayer(GameRoom gameRoom, Player player, Seat seat)
    {
        seat.IsAway = true;
        gameRoom.OnConnectionLost(player);
        server.Clock.RunAfter(MaxAwayTime, () =>
        {
            if (seats.ContainsValue(seat)) RemoveFromGame(gameRoom, player);
        });
    }

    /// <summary>Lets a player who has logged in again continue the round in their old seat.</summary>
    private void OnAwayPlayerReturned(Player player)
    {
        var missing = FindSeatOfAwayPlayer(player)!;
        // The number must stay the same because SeparateTeams derives the team from it: seat 3 is
        // odd, so it goes back to the opponents' lobby as seat 3 / 2 = 1.
        var seat = seats[seats.First(seat => seat.Value == missing).Key] = new Seat(player, server.Clock.Now);
        seat.SetReady(true, server.Clock.Now);
        room!.RestorePlayer(missing.Player, player);
    }

    private void RemoveFromGame(GameRoom gameRoom, Player player)
    {
        if (gameRoom != room) return;
        leavingPlayer = player;
        if (gameRoom.HasBegun) gameRoom.RemovePlayer(player);
        else if (gameRoom.Players.Contains(player)) ReplaceWithResident(player, gameRoom);
        if (room == gameRoom && !gameRoom.HasHumanPlayers) EndGame(gameRoom);
        leavingPlayer = null;
        // EndGame has set room to null, removed away seats and pushed the state, so the seat of a
        // player who wasn't away is left alone.
        if (room != gameRoom) return;
        RemoveFromSeat(player);
        PushState();
    }
}
