using System.Numerics;

namespace Engine;

/// <summary>Moves its object to a destination, along a path on the ground.</summary>
public sealed class NavAgent : Component
{
    /// <summary>How far the object may be from the ground and still count as standing on it, in units.</summary>
    private const float MaxGroundDistance = 0.5f;

    /// <summary>How far ahead a character aims when walking beside the path, in units.</summary>
    private const float SideStepDistance = 2;

    /// <summary>The largest distance at which a character may pass a corner of the path, in units.</summary>
    private const float MaxCornerOffset = 0.5f;

    private readonly List<Vector3> corners = [];
    private int next;
    private Vector3 goal;
    private Vector3 last;
    private bool needsPath = true;

    public float Speed { get; set; } = 3.5f;

    /// <summary>How fast the object turns, in degrees per second.</summary>
    public float TurnSpeed { get; set; } = 360;

    /// <summary>How much the speed increases each second, in units per second.</summary>
    public float Acceleration { get; set; } = 8;

    /// <summary>The height of the object's origin above the ground.</summary>
    public float BaseOffset { get; set; }

    /// <summary>Whether the agent moves the object itself. If not, other code can move it with <see cref="Velocity"/>.</summary>
    public bool MovesObject { get; set; } = true;

    public bool TurnsObject { get; set; } = true;

    [NotASetting]
    public bool IsStopped { get; set; }

    [NotASetting]
    public Vector3 Velocity { get; set; }

    /// <summary>The point to walk to, or null to stand still. It isn't cleared on arrival.</summary>
    [NotASetting]
    public Vector3? Destination { get; set; }

    /// <summary>How far to the right of the path the character walks, in units, so that players can walk side by side.</summary>
    [NotASetting]
    public float SideOffset { get; set; }

    /// <summary>The direction that points to the right of the path.</summary>
    public Vector3 Right { get; private set; } = Vector3.UnitX;

    /// <summary>Whether the character has reached the end of the path, even if that isn't the destination.</summary>
    public bool IsAtEnd => !needsPath && next >= corners.Count;

    public bool IsOnMesh => World.Navigation.FindNearest(Feet, MaxGroundDistance, out _);

    private Vector3 Feet => Transform.Position - new Vector3(0, BaseOffset, 0);

    /// <summary>
    /// Moves the object to the ground near a point, and clears its destination. Returns false if there is no ground near the point.
    /// </summary>
    public bool TryWarp(Vector3 position)
    {
        if (!World.Navigation.FindNearest(position, MaxGroundDistance, out var ground)) return false;
        Transform.Position = ground + new Vector3(0, BaseOffset, 0);
        Destination = null;
        return true;
    }

    /// <summary>Prepares the ground while the scene starts, so that the first walk doesn't have to wait for it.</summary>
    protected override void OnStart() => World.Navigation.Begin();

    protected override void OnFrame()
    {
        if (IsStopped || Destination is not { } destination)
        {
            Velocity = default;
            needsPath = true;
            return;
        }
        var feet = Feet;
        if (NeedsNewPath(feet, destination))
        {
            World.Navigation.FindPath(feet, destination, corners);
            next = 1;
            goal = destination;
            needsPath = false;
        }
        Walk(feet, World.Time.Delta);
    }

    /// <summary>Returns whether a new path is needed. Small changes of a distant destination are ignored.</summary>
    private bool NeedsNewPath(Vector3 feet, Vector3 destination)
    {
        if (needsPath || Vector3.DistanceSquared(feet, last) > 1) return true;
        if (destination == goal) return false;
        return next >= corners.Count || Vector3.Distance(destination, goal) > 0.1f * Vector3.Distance(feet, goal);
    }

    /// <summary>Returns the next point to walk to.</summary>
    /// <param name="remainingDistance">The remaining distance to the next corner of the path.</param>
    private Vector3 GetNextTarget(Vector3 position, out float remainingDistance)
    {
        var (from, to) = (corners[next - 1], corners[next]);
        remainingDistance = ((to - position) with { Y = 0 }).Length();
        var way = (to - from) with { Y = 0 };
        var length = way.Length();
        if (length < 0.0001f) return to;
        way /= length;
        Right = new Vector3(way.Z, 0, -way.X);
        if (SideOffset == 0) return to;
        remainingDistance = MathF.Max(Vector3.Dot(to - position, way), 0);
        var ahead = FindOnWay(SideStepDistance) with { Y = position.Y };
        // Players who walk side by side move closer together before a corner.
        var most = MaxCornerOffset + MathF.Max(remainingDistance - SideStepDistance, 0) / 4;
        var wide = Math.Clamp(SideOffset, -most, most);
        foreach (var aside in (ReadOnlySpan<float>)[wide, wide / 2, 0])
            if (World.Navigation.Ground.CanWalkStraight(position, ahead + Right * aside, out _)) return ahead + Right * aside;
        return FindOnWay(SideStepDistance / 4);

        Vector3 FindOnWay(float on) => Vector3.Lerp(from, to, Math.Clamp((Vector3.Dot(position - from, way) + on) / length, 0, 1));
    }

    private void Walk(Vector3 feet, float deltaSeconds)
    {
        var speed = Maths.MoveTowards(Velocity.Length(), Speed, Acceleration * deltaSeconds);
        var left = speed * deltaSeconds;
        var at = feet;
        var heading = Vector3.Zero;
        while (next < corners.Count && left > 0)
        {
            var to = GetNextTarget(at, out var rest);
            var way = (to - at) with { Y = 0 };
            var length = way.Length();
            if (length > 0.0001f) heading = way / length;
            // If other code moves the object, it may miss the corner slightly, so it is enough to come close.
            if (rest <= left || !MovesObject && rest < 0.1f)
            {
                at = to;
                next++;
                left -= rest;
                continue;
            }
            at += way / length * left;
            left = 0;
        }
        Velocity = next < corners.Count ? heading * speed : default;
        if (MovesObject && at != feet)
        {
            if (World.Navigation.FindNearest(at, 1, out var ground)) at.Y = ground.Y;
            Transform.Position = at + new Vector3(0, BaseOffset, 0);
        }
        last = Feet;
        if (TurnsObject && heading != default)
            Transform.Rotation = Angle.TurnTowards(Transform.Rotation, Angle.Look(heading), TurnSpeed * deltaSeconds);
    }
}
