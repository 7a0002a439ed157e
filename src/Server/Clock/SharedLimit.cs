namespace Server;

/// <summary>
/// Limits how often strangers with the same network address can do something. Each player has a share of their own, so that others can't
/// use it up, and what exceeds it counts for all of them together. Players on the server's own computer have no limit.
/// </summary>
/// <param name="playerPause">How long it takes until a player's own share allows another use.</param>
/// <param name="playerAtOnce">Number of uses that a player's own share allows without a pause.</param>
/// <param name="sharedPause">How long it takes until the shared limit allows another use.</param>
/// <param name="sharedAtOnce">Number of uses that the shared limit allows without a pause.</param>
internal sealed class SharedLimit(ServerClock clock, TimeSpan playerPause, int playerAtOnce, TimeSpan sharedPause, int sharedAtOnce)
{
    private readonly RateLimit<long> own = new(clock, playerPause, playerAtOnce);

    private readonly RateLimit<string> shared = new(clock, sharedPause, sharedAtOnce);

    /// <summary>Counts another use if it's allowed now. Returns whether it was allowed.</summary>
    /// <param name="times">Number of uses to count.</param>
    public bool TryUse(Player player, int times = 1)
    {
        if (player.SharedLimitKey is not { } key) return true;
        if (own.IsUseAllowed(player.Uid)) own.AddUse(player.Uid, times);
        else if (shared.IsUseAllowed(key)) shared.AddUse(key, times);
        else return false;
        return true;
    }
}
