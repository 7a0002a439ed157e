using System.Numerics;

namespace Engine;

/// <summary>Walks its object over the ground to a destination.</summary>
public sealed class NavAgent : Component
{
    /// <summary>How far the object may stand from the ground and still count as being on it.</summary>
    private const float Reach = 0.5f;

    /// <summary>So far ahead it comes to its own side of the way.</summary>
    private const float Foresight = 2;

    /// <summary>Who passes a corner farther from it may get caught behind what stands there.</summary>
    private const float AtCorner = 0.5f;

    private readonly List<Vector3> corners = [];
    private int next;
    private Vector3 goal;
    private Vector3 last;
    private bool needsPath = true;

    public float Speed { get; set; } = 3.5f;

    /// <summary>In degrees a second.</summary>
    public float TurnSpeed { get; set; } = 360;

    /// <summary>How much speed is gained in a second. It does not slow down before it arrives.</summary>
    public float Acceleration { get; set; } = 8;

    /// <summary>How high the object's origin stands above the ground.</summary>
    public float BaseOffset { get; set; }

    /// <summary>Off: the object is moved by someone else, who may follow <see cref="Velocity"/>.</summary>
    public bool MovesObject { get; set; } = true;

    public bool TurnsObject { get; set; } = true;

    [NotASetting]
    public bool IsStopped { get; set; }

    [NotASetting]
    public Vector3 Velocity { get; set; }

    /// <summary>Where to go; it stays when it is reached.</summary>
    [NotASetting]
    public Vector3? Destination { get; set; }

    /// <summary>So far to the right of its way it goes, where there is ground: several who go one way do so side by side.</summary>
    [NotASetting]
    public float Aside { get; set; }

    /// <summary>Which side that is now.</summary>
    public Vector3 Right { get; private set; } = Vector3.UnitX;

    /// <summary>The way found leads no farther.</summary>
    public bool IsAtEnd => !needsPath && next >= corners.Count;

    public bool IsOnMesh => World.Navigation.FindNearest(Feet, Reach, out _);

    private Vector3 Feet => Transform.Position - new Vector3(0, BaseOffset, 0);

    /// <summary>
    /// Puts the object on the ground at a point and forgets the destination; false, and nothing moves, where no ground is
    /// near.
    /// </summary>
    public bool Warp(Vector3 position)
    {
        if (!World.Navigation.FindNearest(position, Reach, out var ground)) return false;
        Transform.Position = ground + new Vector3(0, BaseOffset, 0);
        Destination = null;
        return true;
    }

    /// <summary>Has the ground found while the scene begins, not at the first walk.</summary>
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
        if (NeedsPath(feet, destination))
        {
            World.Navigation.FindPath(feet, destination, corners);
            next = 1;
            goal = destination;
            needsPath = false;
        }
        Walk(feet, World.Time.Delta);
    }

    /// <summary>A goal that moves a little while it is far away needs no new path yet.</summary>
    private bool NeedsPath(Vector3 feet, Vector3 destination)
    {
        if (needsPath || Vector3.DistanceSquared(feet, last) > 1) return true;
        if (destination == goal) return false;
        return next >= corners.Count || Vector3.Distance(destination, goal) > 0.1f * Vector3.Distance(feet, goal);
    }

    /// <summary>Where to go straight from here: the next corner, or beside the way towards it.</summary>
    /// <param name="left">How far it still is to the corner.</param>
    private Vector3 FindNext(Vector3 at, out float left)
    {
        var (from, to) = (corners[next - 1], corners[next]);
        left = ((to - at) with { Y = 0 }).Length();
        var way = (to - from) with { Y = 0 };
        var length = way.Length();
        if (length < 0.0001f) return to;
        way /= length;
        Right = new Vector3(way.Z, 0, -way.X);
        if (Aside == 0) return to;
        left = MathF.Max(Vector3.Dot(to - at, way), 0);
        var ahead = FindOnWay(Foresight) with { Y = at.Y };
        // Where the way turns they draw together; where it is narrow, they go one behind the other.
        var most = AtCorner + MathF.Max(left - Foresight, 0) / 4;
        var wide = Math.Clamp(Aside, -most, most);
        foreach (var aside in (ReadOnlySpan<float>)[wide, wide / 2, 0])
            if (World.Navigation.Ground.CanStep(at, ahead + Right * aside, out _)) return ahead + Right * aside;
        return FindOnWay(Foresight / 4);

        Vector3 FindOnWay(float on) => Vector3.Lerp(from, to, Math.Clamp((Vector3.Dot(at - from, way) + on) / length, 0, 1));
    }

    private void Walk(Vector3 feet, float seconds)
    {
        var speed = Maths.MoveTowards(Velocity.Length(), Speed, Acceleration * seconds);
        var left = speed * seconds;
        var at = feet;
        var heading = Vector3.Zero;
        while (next < corners.Count && left > 0)
        {
            var to = FindNext(at, out var rest);
            var way = (to - at) with { Y = 0 };
            var length = way.Length();
            if (length > 0.0001f) heading = way / length;
            // Someone else who moves the object will hardly hit the very point.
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
            Transform.Rotation = Angle.TurnTowards(Transform.Rotation, Angle.Look(heading), TurnSpeed * seconds);
    }
}
