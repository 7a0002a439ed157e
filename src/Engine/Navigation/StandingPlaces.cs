using System.Numerics;

namespace Engine;

/// <summary>Finds free places where players and residents can stand without blocking anyone's view.</summary>
public static class StandingPlaces
{
    /// <summary>The smallest distance between two people who stand next to each other, in units.</summary>
    public const float Room = 0.9f;

    /// <summary>The smallest distance between two people at which both of their names can be read, in units.</summary>
    public const float ElbowRoom = 1.2f;

    private const float Arm = 1;
    private const int Rings = 4;

    /// <summary>How strongly places at someone's side are preferred to places in front of or behind them.</summary>
    private const float SidePreference = 3;

    public static bool IsFree(Vector3 place, IEnumerable<StandingPerson> others) =>
        !others.Any(other => Vector3.Distance(other.Place, place) < Room);

    /// <summary>Returns whether a person at this place neither touches the others nor blocks their view.</summary>
    public static bool IsFreeAndVisible(Vector3 place, IReadOnlyCollection<StandingPerson> others) =>
        IsFree(place, others) && !others.Any(other => other.OverlapsInView(place));

    /// <summary>Returns whether everyone nearby could see a person at this place, and still see all the others.</summary>
    public static bool IsVisibleToAll(Vector3 place, IReadOnlyCollection<StandingPerson> others)
    {
        var near = others.Where(other => Vector3.Distance(other.Place, place) < StandingPerson.MaxHidingDistance).ToList();
        return !near.Exists(eyes => near.Exists(other => eyes.DoOverlapInView(other.Place, place)));
    }

    /// <summary>
    /// Returns the given place, or a free one nearby if someone is already standing there. Places to the left and right are preferred.
    /// </summary>
    /// <param name="facing">The direction in which the people are looking.</param>
    /// <param name="firstSide">The direction in which the search starts, from 0 to 7. Different numbers make people who leave the same
    /// place move apart.</param>
    /// <param name="isForbidden">Returns whether a place must stay free.</param>
    public static Vector3 FindFreePlace(
        Ground ground, Vector3 place, Vector3 facing, IReadOnlyCollection<StandingPerson> others,
        int firstSide = 0, Predicate<Vector3>? isForbidden = null)
    {
        if (IsFree(place, others)) return place;
        var abreast = MathF.Atan2(facing.X, facing.Z) / MathF.Tau + 0.25f;
        var around =
            from ring in Enumerable.Range(1, Rings)
            from number in Enumerable.Range(0, 8 * ring)
            let turn = (float)number / (8 * ring)
            orderby MathF.Round(ring * (1 + SidePreference * MathF.Abs(MathF.Sin(turn * MathF.Tau))), 1), (turn + firstSide / 8f) % 1
            select place + GetDirection(abreast + turn) * (Arm * ring);
        foreach (var beside in around)
            if (IsFree(beside, others) && isForbidden?.Invoke(beside) != true && ground.CanWalkStraight(place, beside, out var found))
                return found;
        return place;
    }

    /// <summary>Returns the best free place beside a friend, or null if none can be reached.</summary>
    /// <param name="distance">The distance between the two people.</param>
    /// <param name="isNear">Whether the place must be at exactly this distance. Otherwise, it may be twice as far away.</param>
    public static Vector3? FindPlaceBeside(
        Ground ground, StandingPerson friend, float distance, Vector3 start, IReadOnlyCollection<StandingPerson> others,
        bool isNear = false)
    {
        var yaw = MathF.Atan2(friend.Facing.X, friend.Facing.Z) / MathF.Tau;
        Vector3? best = null;
        var least = float.MaxValue;
        for (var number = 0; number < Turns.Length * (isNear ? 1 : 2); number++)
        {
            var beside = friend.Place + GetDirection(yaw + Turns[number % Turns.Length]) * (distance * (1 + number / Turns.Length));
            if (!IsFree(beside, others) || !ground.CanWalkStraight(friend.Place, beside, out var found)
                || !ground.IsConnected(start, found))
                continue;
            var cost = Vector3.Distance(found, start)
                + (friend.OverlapsInView(found) || others.Any(other => other.OverlapsInView(found)) ? 100 : 0)
                + (friend.IsCameraBlockedBy(found) ? 30 : 0)
                + (others.Any(other => friend.DoOverlapInView(other.Place, found)) ? 20 : 0)
                + (isNear && friend.HasCamera ? SidePreference * MathF.Abs(Vector3.Dot(found - friend.Place, friend.Facing)) : 0)
                + (!isNear && friend.OverlapsInViewAfterTurning(found) ? 3 : 0)
                + (others.Any(other => Vector3.Distance(other.Place, found) < ElbowRoom) ? 10 : 0);
            // Of several equally good places, keep the first one, because the search starts right at the friend's side.
            if (cost < least - 0.01f) (best, least) = (found, cost);
        }
        return best;
    }

    /// <summary>The directions in which to search for a place, as fractions of a full turn. Left and right come first.</summary>
    private static readonly float[] Turns = [0.25f, -0.25f, 0.17f, -0.17f, 0.33f, -0.33f, 0.375f, -0.375f, 0.125f, -0.125f, 0.5f, 0];

    private static Vector3 GetDirection(float yawInTurns)
    {
        var (x, z) = MathF.SinCos(yawInTurns * MathF.Tau);
        return new Vector3(x, 0, z);
    }
}
