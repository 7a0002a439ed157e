using System.Numerics;

namespace Engine;

/// <summary>
/// Where there is room to stand: on ground that one can walk to, and neither in somebody nor before their eyes. Whoever puts a person
/// anywhere asks here.
/// </summary>
public static class StandingPlaces
{
    /// <summary>So far apart two can stand and both be seen.</summary>
    public const float Room = 0.9f;

    /// <summary>So far apart two can stand and both names be read.</summary>
    public const float ElbowRoom = 1.2f;

    private const float Arm = 1;
    private const int Rings = 4;

    /// <summary>How much farther one rather goes aside than before or behind the others.</summary>
    private const float InDepth = 3;

    /// <summary>Whether nobody stands there.</summary>
    public static bool IsFree(Vector3 place, IEnumerable<StandingPerson> others) =>
        !others.Any(other => Vector3.Distance(other.Place, place) < Room);

    /// <summary>Whether whoever stands there is neither in somebody nor before their eyes.</summary>
    public static bool IsWellPlaced(Vector3 place, IReadOnlyCollection<StandingPerson> others) =>
        IsFree(place, others) && !others.Any(other => other.IsHiddenBy(place));

    /// <summary>Whether all who look there see whoever stands at a place beside the others, neither before nor behind anybody.</summary>
    public static bool IsInView(Vector3 place, IReadOnlyCollection<StandingPerson> others)
    {
        var near = others.Where(other => Vector3.Distance(other.Place, place) < StandingPerson.Farthest).ToList();
        return !near.Exists(eyes => near.Exists(other => eyes.SeesInLine(other.Place, place)));
    }

    /// <summary>
    /// A place, or the nearest free one to it when somebody stands there. Those who come to one place stand abreast, as far as there is
    /// room, and so not before each other's eyes.
    /// </summary>
    /// <param name="ahead">Where they all look.</param>
    /// <param name="eighth">On which of eight sides to begin: those who step aside at once part when each has a side of their own.</param>
    /// <param name="isBarred">Says of a place that nobody shall be put there.</param>
    public static Vector3 FindNear(
        Ground ground, Vector3 place, Vector3 ahead, IReadOnlyCollection<StandingPerson> others,
        int eighth = 0, Predicate<Vector3>? isBarred = null)
    {
        if (IsFree(place, others)) return place;
        var abreast = MathF.Atan2(ahead.X, ahead.Z) / MathF.Tau + 0.25f;
        var around =
            from ring in Enumerable.Range(1, Rings)
            from number in Enumerable.Range(0, 8 * ring)
            let turn = (float)number / (8 * ring)
            orderby MathF.Round(ring * (1 + InDepth * MathF.Abs(MathF.Sin(turn * MathF.Tau))), 1), (turn + eighth / 8f) % 1
            select place + Side(abreast + turn) * (Arm * ring);
        foreach (var beside in around)
            if (IsFree(beside, others) && isBarred?.Invoke(beside) != true && ground.CanStep(place, beside, out var found)) return found;
        return place;
    }

    /// <summary>
    /// The best place at somebody's side for one who comes from elsewhere: rather where nobody's view is taken, then the nearest. None
    /// where there is no room at all, or no way to it.
    /// </summary>
    /// <param name="distance">How far apart the two stand.</param>
    /// <param name="isNear">Abreast of the friend, and not behind those who stand there already.</param>
    public static Vector3? FindBeside(
        Ground ground, StandingPerson friend, float distance, Vector3 from, IReadOnlyCollection<StandingPerson> others, bool isNear = false)
    {
        var yaw = MathF.Atan2(friend.Ahead.X, friend.Ahead.Z) / MathF.Tau;
        Vector3? best = null;
        var least = float.MaxValue;
        for (var number = 0; number < Turns.Length * (isNear ? 1 : 2); number++)
        {
            var beside = friend.Place + Side(yaw + Turns[number % Turns.Length]) * (distance * (1 + number / Turns.Length));
            if (!IsFree(beside, others) || !ground.CanStep(friend.Place, beside, out var found) || !ground.Leads(from, found))
                continue;
            var cost = Vector3.Distance(found, from)
                + (friend.IsHiddenBy(found) || others.Any(other => other.IsHiddenBy(found)) ? 100 : 0)
                + (friend.IsCrowdedBy(found) ? 30 : 0)
                + (others.Any(other => friend.SeesInLine(other.Place, found)) ? 20 : 0)
                + (isNear && friend.Watches ? InDepth * MathF.Abs(Vector3.Dot(found - friend.Place, friend.Ahead)) : 0)
                + (!isNear && friend.IsHiddenFromSide(found) ? 3 : 0)
                + (others.Any(other => Vector3.Distance(other.Place, found) < ElbowRoom) ? 10 : 0);
            // Of two that are as good, the first is the one at their side.
            if (cost < least - 0.01f) (best, least) = (found, cost);
        }
        return best;
    }

    /// <summary>Round somebody, as parts of a whole turn: abreast and a little behind, then wherever there is room.</summary>
    private static readonly float[] Turns = [0.25f, -0.25f, 0.17f, -0.17f, 0.33f, -0.33f, 0.375f, -0.375f, 0.125f, -0.125f, 0.5f, 0];

    private static Vector3 Side(float turn)
    {
        var (x, z) = MathF.SinCos(turn * MathF.Tau);
        return new Vector3(x, 0, z);
    }
}
