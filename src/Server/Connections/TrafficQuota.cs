namespace Server;

/// <summary>
/// Limits how many bytes guests can make the server send. Each guest has a share of their own. What exceeds it counts for all strangers
/// with the same network address together, or for all of the owner's friends. If this is too much, those who exceed their share have to
/// wait before the server handles their next message.
/// </summary>
internal sealed class TrafficQuota(ServerClock clock)
{
    /// <summary>The key of the owner's friends in <see cref="limit"/>.</summary>
    private const string FriendsKey = "";

    /// <summary>How much more the bytes of strangers count than those of friends.</summary>
    private const int StrangerWeight = 2;

    private static readonly TimeSpan TimePerByte = TimeSpan.FromSeconds(1) / 1_000_000;

    /// <summary>Time for each byte that another player receives. It's longer, because that player's connection may be slow.</summary>
    private static readonly TimeSpan TimePerReceivedByte = TimePerByte * 16;

    /// <summary>What each guest can cause without a pause. The keys are the guests' uids.</summary>
    private readonly RateLimit<long> ownShare = new(clock, TimePerByte * 20, atOnce: 200_000);
    private readonly RateLimit<string> limit = new(clock, TimePerByte, atOnce: 8_000_000);
    private readonly RateLimit<(string Sender, long Receiver)> receiverLimit = new(clock, TimePerReceivedByte, atOnce: 500_000);

    /// <summary>
    /// The players who have to wait until a certain time, even if they log in again. Each one has a key in <see cref="limit"/>.
    /// </summary>
    private readonly Dictionary<long, (string Key, DateTimeOffset End)> pauses = [];

    /// <summary>Returns when the server can handle the player's next message.</summary>
    public DateTimeOffset GetPauseEnd(Player player) => pauses.GetValueOrDefault(player.Uid).End;

    /// <summary>Counts the bytes that the server sends because of a guest's request.</summary>
    /// <param name="messages">The receiver's uid and the size of each message.</param>
    public void CountBytes(Player player, IEnumerable<(long Receiver, int Bytes)> messages)
    {
        if (player.SharedLimitKey is not { } sender) return;
        var (key, weight, pause) = player.IsStranger ? (sender, StrangerWeight, TimeSpan.Zero) : (FriendsKey, 1, TimeSpan.Zero);
        foreach (var (receiver, bytes) in messages)
        {
            if (ownShare.IsUseAllowed(player.Uid)) ownShare.AddUse(player.Uid, bytes);
            else
            {
                limit.AddUse(key, bytes * weight);
                if (!limit.IsUseAllowed(key)) pause += TimePerByte * bytes * weight;
            }
            if (receiver == player.Uid) continue;
            receiverLimit.AddUse((sender, receiver), bytes);
            if (!receiverLimit.IsUseAllowed((sender, receiver))) pause += TimePerReceivedByte * bytes;
        }
        if (pause > TimeSpan.Zero) AddPause(player, key, pause);
    }

    private void AddPause(Player player, string key, TimeSpan pause)
    {
        foreach (var (uid, previous) in pauses)
            if (previous.End <= clock.Now) pauses.Remove(uid);
        // Divide the quota among the players who exceed it. Otherwise, others with the same address would have to wait, too.
        var sharers = pauses.Values.Count(other => other.Key == key) + 1;
        // Add to a pause that hasn't ended. Otherwise, a second login could replace it with a shorter one.
        var begin = GetPauseEnd(player) is var previousEnd && previousEnd > clock.Now ? previousEnd : clock.Now;
        pauses[player.Uid] = (key, begin + pause * sharers);
    }
}
