using DefProto;

namespace Server;

/// <summary>Lets players take turns at rides for one player. Otherwise, a few players could keep all of them for themselves.</summary>
internal sealed class RideTurns(ParkServer server) : Feature(server)
{
    /// <summary>How long the server remembers that a player has found a ride taken.</summary>
    private static readonly TimeSpan MaxWaitTime = TimeSpan.FromMinutes(2);

    /// <summary>How long a ride is kept free for the waiting player after someone else has tried to use it again.</summary>
    private static readonly TimeSpan ReservationTime = TimeSpan.FromSeconds(8);

    /// <summary>The player who waits for each ride, and when the server forgets about them.</summary>
    private readonly Dictionary<(Ride, int Id), (Player Player, DateTimeOffset Until)> waitingPlayers = [];

    /// <summary>Recognises players who have recently used the same kind of ride. Each use lasts more than a minute.</summary>
    private readonly RateLimit<(long Uid, Ride)> recentUses = new(server.Clock, TimeSpan.FromMinutes(3), atOnce: 1);

    /// <summary>
    /// Remembers that a player waits for a ride. They can only replace another waiting player who has recently used such a ride.
    /// </summary>
    public void AddWaitingPlayer(Player player, Ride ride, CSFacilityStart request)
    {
        var key = (ride, request.Id);
        if (player is Resident || (waitingPlayers.TryGetValue(key, out var next)
            && next.Player != player
            && next.Until >= Server.Clock.Now
            && Server.Find(next.Player.Uid) == next.Player
            && (HasHadTurn(player, ride) || !HasHadTurn(next.Player, ride))))
            return;
        waitingPlayers[key] = (player, Server.Clock.Now + MaxWaitTime);
    }

    public void CountUse(Player player, Ride ride)
    {
        recentUses.AddUse((player.Uid, ride));
        foreach (var (key, next) in waitingPlayers)
            if (key.Item1 == ride && next.Player == player) waitingPlayers.Remove(key);
    }

    /// <summary>
    /// Returns whether a player has recently used such a ride, and must let a waiting player go first. If so, the player is told why.
    /// </summary>
    public bool MustGiveWay(Player player, Scene scene, Ride ride, CSFacilityStart request)
    {
        var (key, now) = ((ride, request.Id), Server.Clock.Now);
        if (!HasHadTurn(player, ride)
            || !waitingPlayers.TryGetValue(key, out var next)
            || next.Player == player
            || next.Until < now
            || next.Player.Scene != scene
            || Server.Get<Facilities>().IsBusy(scene, next.Player))
            return false;
        if (next.Until > now + ReservationTime) waitingPlayers[key] = (next.Player, now + ReservationTime);
        Notices.ShowToast(player, $"{next.Player.Name}也想玩，先让TA来一次吧");
        return true;
    }

    private bool HasHadTurn(Player player, Ride ride) => !recentUses.IsUseAllowed((player.Uid, ride));
}
