using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>
/// Someone who walks: an upright capsule that moves by so much, slides along what is in its way, climbs steps and gentle
/// slopes, and is pushed out of what moves into it.
/// </summary>
public sealed class CapsuleCharacter : Collider
{
    private const int MostSlides = 4;

    /// <summary>
    /// What is touched already isn't found in the way, and a long step would lead through it: nothing comes as near as this.
    /// </summary>
    private const float Touch = 0.005f;

    /// <summary>How fast whoever stands over an edge steps back, in metres a second.</summary>
    private const float StepBackSpeed = 1.2f;

    /// <summary>How far from the edge they stand then: as far as the toes reach.</summary>
    private const float Toes = 0.12f;

    /// <summary>The steepest slope that can be walked up, in degrees.</summary>
    public float Slope { get; set; } = 40;

    /// <summary>The highest step that is climbed.</summary>
    public float Step { get; set; } = 0.15f;

    /// <summary>The gap that is kept from everything.</summary>
    public float Skin { get; set; } = 0.08f;

    public float Radius
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Rebuild();
        }
    } = 0.3f;

    /// <summary>The height with both round ends; a ball when it is less than two radii.</summary>
    public float Height
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Rebuild();
        }
    } = 1.2f;

    /// <summary>Lies on its back, its hips where it stood, for whatever looks for it. It doesn't walk meanwhile.</summary>
    public bool IsLying
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Rebuild();
        }
    }

    /// <summary>What the character stands on, and how that lay: when it moves, whoever stands on it goes along.</summary>
    private Collider? carrier;
    private Matrix4x4 carrierPlace;
    private Vector3 footing;
    private Vector3 wayBack;

    /// <summary>Moves in the x-y plane alone, without steps, slopes and ground.</summary>
    public bool IsFlat { get; set; }

    /// <summary>The last move ended on ground that carries.</summary>
    [NotASetting]
    public bool IsGrounded { get; private set; }

    /// <summary>How much of the way that the last move was to lead sideways it did: little for who slides along something.</summary>
    [NotASetting]
    public float Headway { get; private set; } = 1;

    /// <summary>The last move was to lead sideways, and something was in its way.</summary>
    public bool IsHeldUp => Headway < 0.01f;

    /// <summary>Told of each collider that is touched in a move, with the direction that it pushes back in.</summary>
    public event Action<Collider, Vector3>? Touched;

    private Vector3 Middle => Transform.Position + Center;

    private float HalfLength => MathF.Max(Height / 2 - Radius, 0);

    /// <summary>Moves by so much, as far as the way is free. A disabled character stands still.</summary>
    public void Move(Vector3 by)
    {
        if (!IsRunning) return;
        var from = Middle;
        var at = PushOut(GoAlong(from));
        if (IsFlat)
        {
            at = Slide(at, by with { Z = 0 });
            at.Z = from.Z;
            IsGrounded = false;
        }
        else
        {
            var side = by with { Y = 0 };
            var start = at;
            if (side != default) at = Walk(at, side);
            Headway = side == default ? 1 : Flat(at - start).Length() / side.Length();
            at = Fall(at, by.Y);
            if (side != default || !IsGrounded) wayBack = default;
            else at = StepBack(at);
        }
        if (at != from) Transform.Position += at - from;
    }

    /// <summary>Puts the character somewhere, whatever is in between.</summary>
    public void Teleport(Vector3 position)
    {
        Transform.Position = position;
        IsGrounded = false;
        carrier = null;
        wayBack = default;
    }

    private protected override RigidBodyShape MakeSolid(Vector3 scale, out Vector3 center)
    {
        center = IsLying ? new Vector3(0, Radius, Radius - Height / 2) : Center;
        return IsLying ? new BoxShape(Radius * 2, Radius * 2, Height) : new RoundShape(Radius, HalfLength * 2);
    }

    private Vector3 GoAlong(Vector3 at)
    {
        // Whoever picks up what they stand on must not be carried by it.
        if (carrier is not { IsRunning: true } || carrier.Transform.Matrix == carrierPlace
            || !Matrix4x4.Invert(carrierPlace, out var inverse))
            return at;
        return Vector3.Transform(at, inverse * carrier.Transform.Matrix);
    }

    /// <summary>Walks sideways; where something low is in the way, over it.</summary>
    private Vector3 Walk(Vector3 at, Vector3 side)
    {
        var straight = Slide(at, side);
        if (!IsGrounded || Step <= 0 || Flat(straight - at).Length() > side.Length() * 0.99f) return straight;

        var up = Cast(at, Vector3.UnitY, Step, out _);
        var over = Slide(at + new Vector3(0, up, 0), side);
        var down = Cast(over, -Vector3.UnitY, up + Skin, out var ground);
        var stepped = over - new Vector3(0, down, 0);
        // A step must lead on to ground that carries, and further than the straight way.
        return Carries(stepped, ground) && Flat(stepped - at).Length() > Flat(straight - at).Length() + 0.001f ? stepped : straight;
    }

    private Vector3 Fall(Vector3 at, float by)
    {
        if (by > 0)
        {
            IsGrounded = false;
            carrier = null;
            return at + new Vector3(0, Cast(at, Vector3.UnitY, by, out _), 0);
        }
        var free = Cast(at, -Vector3.UnitY, -by, out var ground);
        at.Y -= free;
        IsGrounded = Carries(at, ground);
        carrier = IsGrounded ? ground.Collider : null;
        footing = ground.Point;
        if (carrier is not null) carrierPlace = carrier.Transform.Matrix;
        // What is too steep to stand on is slid down along.
        if (ground.Collider is not null && !IsGrounded) at = Slide(at, Along(new Vector3(0, by + free, 0), ground.Normal));
        return at;
    }

    /// <summary>
    /// The round end holds on to an edge with its side, while the feet would hang in the air beyond it: whoever comes to rest there
    /// steps back onto the ground.
    /// </summary>
    private Vector3 StepBack(Vector3 at)
    {
        var back = Flat(footing - at);
        var distance = back.Length();
        if (distance > 0.01f && !HasGroundBelow(at))
        {
            wayBack = back / distance * (distance + Toes);
            // A rail is too narrow for that.
            if (!HasGroundBelow(at + wayBack)) wayBack = back;
        }
        if (wayBack == default) return at;
        var step = Maths.MoveTowards(default, wayBack, StepBackSpeed * World.Time.Delta);
        wayBack -= step;
        return Walk(at, step);
    }

    private bool HasGroundBelow(Vector3 at)
    {
        // The end sinks beside the edge that it holds on to, by less than its radius.
        var reach = HalfLength + Radius + Skin + Step;
        foreach (var proxy in World.Physics.Candidates(new JBoundingBox(at - new Vector3(0, reach, 0), at)))
            if (IsInTheWay(proxy, out var shape, out _) && shape.RayCast(at, -Vector3.UnitY, out _, out var depth) && depth <= reach)
                return true;
        return false;
    }

    private Vector3 Slide(Vector3 at, Vector3 by)
    {
        var first = by;
        for (var i = 0; i < MostSlides; i++)
        {
            var length = by.Length();
            if (length < 1e-5f) break;
            var direction = by / length;
            var free = Cast(at, direction, length, out var wall);
            at += direction * free;
            if (wall.Collider is null) break;
            var normal = wall.Normal;
            // A steep slope is a wall: it must not be climbed by pushing against it.
            if (!IsFlat && normal.Y > 0 && !Carries(normal)) normal = Maths.Normalize(normal with { Y = 0 });
            by = Along(by - direction * free, normal);
            // Turning back against the first direction would tremble in corners.
            if (Vector3.Dot(by, first) <= 0) break;
        }
        return at;
    }

    private static Vector3 Along(Vector3 by, Vector3 normal) => by - normal * MathF.Min(Vector3.Dot(by, normal), 0);

    private static Vector3 Flat(Vector3 v) => v with { Y = 0 };

    /// <summary>
    /// Whether one can stand on what the capsule came down on. Its round end touches the edge of a step at a slant, so
    /// there the ground just behind the edge decides.
    /// </summary>
    private bool Carries(Vector3 at, Hit ground)
    {
        if (ground.Collider is null) return false;
        if (Carries(ground.Normal)) return true;
        var outward = Maths.Normalize(Flat(ground.Point - at));
        var above = ground.Point + outward * 0.02f + new Vector3(0, 0.05f, 0);
        foreach (var shape in ground.Collider.Shapes)
            if (shape.RayCast(above, -Vector3.UnitY, out var normal, out var depth) && depth < 0.1f) return Carries((Vector3)normal);
        return false;
    }

    private bool Carries(Vector3 normal) => normal.Y >= MathF.Cos(Slope * Angle.ToRadians) - 0.001f;

    /// <summary>How far the capsule can go in a direction before it would come closer than the skin.</summary>
    /// <param name="hit">What is in the way; without a collider when nothing is.</param>
    private float Cast(Vector3 from, Vector3 direction, float length, out Hit hit)
    {
        hit = default;
        var reach = length + Skin;
        var capsule = SupportPrimitives.CreateCapsule(Radius, HalfLength);
        var size = new Vector3(Radius, Radius + HalfLength, Radius);
        var to = from + direction * reach;
        var nearest = reach;
        foreach (var proxy in World.Physics.Candidates(new JBoundingBox(Vector3.Min(from, to) - size, Vector3.Max(from, to) + size)))
        {
            if (!IsInTheWay(proxy, out var shape, out var collider)) continue;
            if (!shape.Sweep(capsule, JQuaternion.Identity, from, direction, out _, out var point, out var found, out var lambda)) continue;
            Vector3 facing = found;
            if (facing == default || lambda >= nearest) continue;
            if (Vector3.Dot(facing, direction) > 0) facing = -facing;
            // Grazing along a surface is not running into it.
            if (Vector3.Dot(facing, direction) > -0.001f) continue;
            nearest = lambda;
            hit = new Hit(collider, point, facing, lambda);
        }
        if (hit.Collider is null) return length;
        Touched?.Invoke(hit.Collider, hit.Normal);
        return Math.Clamp(nearest - Skin, 0, length);
    }

    /// <summary>Leaves what has moved into the capsule by the shortest way.</summary>
    private Vector3 PushOut(Vector3 at)
    {
        var radius = Radius + Touch;
        var capsule = SupportPrimitives.CreateCapsule(radius, HalfLength);
        var size = new Vector3(radius, radius + HalfLength, radius);
        for (var i = 0; i < 3; i++)
        {
            var push = Vector3.Zero;
            foreach (var proxy in World.Physics.Candidates(new JBoundingBox(at - size, at + size)))
            {
                if (!IsInTheWay(proxy, out var shape, out _)) continue;
                var body = shape.RigidBody!;
                if (!NarrowPhase.Collision(
                    capsule, shape, JQuaternion.Identity, body.Orientation, at, body.Position,
                    out var own, out var others, out _, out var depth))
                    continue;
                if (depth <= 0.0001f) continue;
                push += (Vector3)(others - own);
            }
            if (push == default) break;
            at += IsFlat ? push with { Z = 0 } : push;
        }
        return at;
    }

    private bool IsInTheWay(IDynamicTreeProxy proxy, out RigidBodyShape shape, out Collider collider)
    {
        shape = (RigidBodyShape)proxy;
        collider = ((IColliderShape)proxy).Owner;
        return !collider.IsTrigger
            && collider is not CapsuleCharacter
            && World.Physics.Meet(Object.Layer, collider.Object.Layer)
            && !IsOwn(collider);
    }

    /// <summary>What the character carries is never in its own way.</summary>
    private bool IsOwn(Collider collider)
    {
        for (var at = collider.Object; at is not null; at = at.Parent)
            if (at == Object) return true;
        return false;
    }
}
