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
    public void AddWaitingPlayer(Player player, Scene scene, Ride ride, CSFacilityStart request)
    {
        if (player is Resident || (FindWaitingPlayer(scene, ride, request) is { } next
            && next != player && (HasHadTurn(player, ride) || !HasHadTurn(next, ride))))
            return;
        waitingPlayers[(ride, request.Id)] = (player, Server.Clock.Now + MaxWaitTime);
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
        // Players are told who is waiting, so they don't have to give way to someone whom they have blocked. Strangers do, because they
        // could otherwise keep all rides for themselves by blocking the others.
        if (!HasHadTurn(player, ride) || FindWaitingPlayer(scene, ride, request) is not { } next || next == player
            || (!player.IsStranger && Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Contains(next.Uid)))
            return false;
        var (key, end) = ((ride, request.Id), Server.Clock.Now + ReservationTime);
        if (waitingPlayers[key].Until > end) waitingPlayers[key] = (next, end);
        Notices.ShowToast(player, $"{next.Name}也想玩，先让TA来一次吧");
        return true;
    }

    /// <summary>Returns the player who waits for a ride, or null if there is none, or they are doing something else now.</summary>
    private Player? FindWaitingPlayer(Scene scene, Ride ride, CSFacilityStart request) =>
        waitingPlayers.TryGetValue((ride, request.Id), out var next)
            && next.Until >= Server.Clock.Now
            && next.Player.Scene == scene
            && !Server.Get<Facilities>().IsBusy(scene, next.Player) ? next.Player : null;

    private bool HasHadTurn(Player player, Ride ride) => !recentUses.IsUseAllowed((player.Uid, ride));
}
