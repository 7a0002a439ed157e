namespace Server;

/// <summary>How fast a player may write. After a stutter several lines arrive at once that were written one by one.</summary>
/// <param name="pause">What each of them takes in the long run.</param>
internal sealed class WritingPace(ServerClock clock, TimeSpan pause)
{
    private const int AtOnce = 6;

    /// <summary>When everything that a player has written would have been in time.</summary>
    private readonly Dictionary<long, DateTimeOffset> caughtUp = [];

    /// <summary>Whether another line is in time. One that isn't doesn't count.</summary>
    public bool Keeps(Player player)
    {
        var now = clock.Now;
        var begins = caughtUp.TryGetValue(player.Uid, out var known) && known > now ? known : now;
        if (begins - now > pause * (AtOnce - 1)) return false;
        caughtUp[player.Uid] = begins + pause;
        return true;
    }

    public void Forget(Player player) => caughtUp.Remove(player.Uid);
}
