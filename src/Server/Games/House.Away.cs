namespace Server;

/// <summary>Those whose line was lost in the middle of a round: their seat waits for them for a while.</summary>
public sealed partial class House
{
    private static readonly TimeSpan LongestAway = TimeSpan.FromMinutes(1);

    private readonly List<Player> away = [];

    internal bool Awaits(Player player) => away.Exists(missing => missing.Uid == player.Uid);

    private void Await(GameRoom from, Player player)
    {
        away.Add(player);
        from.Miss(player);
        server.Clock.After(LongestAway, () =>
        {
            if (away.Remove(player)) Drop(from, player);
        });
    }

    /// <summary>A player who has logged in again gets their seat and their place in the round back.</summary>
    private void Welcome(Player player)
    {
        var missing = away.Find(missing => missing.Uid == player.Uid)!;
        away.Remove(missing);
        var number = seats.First(seat => seat.Value.Player == missing).Key;
        seats[number] = new Seat(player) { IsReady = true };
        room!.Return(missing, player);
    }

    private void Forget(Player missing)
    {
        away.Remove(missing);
        GetUp(missing);
    }

    private void Drop(GameRoom from, Player player)
    {
        if (from != room) return;
        leaver = player;
        if (from.HasBegun) from.Leave(player);
        else PlayFor(player, from);
        if (room == from && !from.HasGuests) Close(from);
        leaver = null;
        if (room != from) return;
        GetUp(player);
        Tell();
    }
}
