namespace Server;

/// <summary>
/// Limits how often strangers with the same network address can do something. If others have used up the limit, each player can still do it
/// now and then. Trusted players have a limit of their own, and players on the server's own computer have none.
/// </summary>
/// <param name="pause">How long it takes until the players with the same address can do it once more.</param>
/// <param name="atOnce">How often they can do it without a pause.</param>
/// <param name="playerPause">How long it takes until a player can do it once more although the limit is used up.</param>
/// <param name="playerAtOnce">How often a player can then do it without a pause.</param>
internal sealed class SharedLimit(ServerClock clock, TimeSpan pause, int atOnce, TimeSpan playerPause, int playerAtOnce)
{
    /// <summary>The keys are the network addresses of strangers, and the uids of trusted players.</summary>
    private readonly RateLimit<string> shared = new(clock, pause, atOnce);
    private readonly RateLimit<long> own = new(clock, playerPause, playerAtOnce);

    /// <summary>Counts another use if it's allowed now. Returns whether it was allowed.</summary>
    /// <param name="times">Number of uses to count.</param>
    public bool TryUse(Player player, int times = 1)
    {
        if (player.Connection?.Address is not { } address) return true;
        var key = player.IsTrusted ? $"{player.Uid}" : address;
        if (shared.IsUseAllowed(key)) shared.AddUse(key, times);
        else if (own.IsUseAllowed(player.Uid)) own.AddUse(player.Uid, times);
        else return false;
        return true;
    }
}
