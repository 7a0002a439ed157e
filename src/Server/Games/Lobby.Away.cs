namespace Server;

/// <summary>Those whose line was lost in the middle of a round: their seat waits for them for a while.</summary>
public sealed partial class Lobby
{
    private static readonly TimeSpan LongestAway = TimeSpan.FromMinutes(1);

    internal IEnumerable<Player> AwayPlayers => seats.Values.Where(seat => seat.IsAway).Select(seat => seat.Player);

    internal bool KeepsSeatFor(Player player) => FindAwaySeat(player) is not null;

    private Seat? FindAwaySeat(Player player) => seats.Values.FirstOrDefault(seat => seat.IsAway && seat.Player.Uid == player.Uid);

    private void KeepSeat(GameRoom from, Player player)
    {
        var seat = SeatOf(player)!;
        seat.IsAway = true;
        from.Miss(player);
        server.Clock.After(LongestAway, () =>
        {
            if (seats.ContainsValue(seat)) GiveUpAwaySeat(from, player);
        });
    }

    /// <summary>A player who has logged in again gets their seat and their place in the round back.</summary>
    private void OnAwayPlayerReturned(Player player)
    {
        var missing = FindAwaySeat(player)!;
        var seat = seats[seats.First(seat => seat.Value == missing).Key] = new Seat(player, server.Clock.Now);
        seat.GetReady(true, server.Clock.Now);
        room!.Return(missing.Player, player);
    }

    private void GiveUpAwaySeat(GameRoom from, Player player)
    {
        if (from != room) return;
        leaver = player;
        if (from.HasBegun) from.Leave(player);
        else ReplaceByResident(player, from);
        if (room == from && !from.HasHumanPlayers) Close(from);
        leaver = null;
        if (room != from) return;
        LeaveSeat(player);
        PushState();
    }
}
