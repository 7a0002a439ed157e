using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>
/// The collider of a character who walks. It slides along obstacles, climbs low steps and gentle slopes, and is pushed away by objects that
/// move into it.
/// </summary>
public sealed class CapsuleCharacter : Collider
{
    private const int MaxSlides = 4;

    /// <summary>
    /// The smallest gap between the character and other colliders, in units. Without a gap, the character could walk through a collider.
    /// </summary>
    private const float Touch = 0.005f;

    /// <summary>How fast a character steps back from an edge, in units per second.</summary>
    private const float StepBackSpeed = 1.2f;

    /// <summary>How far from an edge a character stands after stepping back from it, in units.</summary>
    private const float EdgeDistance = 0.12f;

    /// <summary>The steepest slope that the character can walk up, in degrees.</summary>
    public float Slope { get; set; } = 40;

    /// <summary>The highest step that the character can climb, in units.</summary>
    public float Step { get; set; } = 0.15f;

    /// <summary>The distance that a moving character keeps from obstacles, in units.</summary>
    public float Skin { get; set; } = 0.08f;

    public float Radius
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    } = 0.3f;

    /// <summary>
    /// The height of the capsule, including its round ends. If it is less than twice the radius, the capsule is a sphere.
    /// </summary>
    public float Height
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    } = 1.2f;

    /// <summary>Whether the character is lying on their back. The collider lies down too, so that clicks still hit the character.</summary>
    public bool IsLying
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    }

    /// <summary>The collider on which the character stands. When it moves, it carries the character along.</summary>
    private Collider? carrier;
    private Matrix4x4 carrierPlace;
    private Vector3 footing;
    private Vector3 wayBack;

    /// <summary>Whether the character moves only in the x-y plane. Steps, slopes and the ground are then ignored.</summary>
    public bool IsFlat { get; set; }

    /// <summary>Whether the character stood on the ground after the last move.</summary>
    [NotASetting]
    public bool IsGrounded { get; private set; }

    /// <summary>How much of the last horizontal move was possible, from 0 to 1.</summary>
    [NotASetting]
    public float MoveProgress { get; private set; } = 1;

    /// <summary>Whether an obstacle stopped the last horizontal move.</summary>
    public bool IsBlocked => MoveProgress < 0.01f;

    /// <summary>
    /// Raised for each collider that the character touches during a move. The vector is the direction in which the collider pushes back.
    /// </summary>
    public event Action<Collider, Vector3>? Touched;

    private Vector3 Middle => Transform.Position + Center;

    private float HalfLength => MathF.Max(Height / 2 - Radius, 0);

    /// <summary>Moves the character until they reach an obstacle. A disabled character doesn't move.</summary>
    public void Move(Vector3 movement)
    {
        if (!IsRunning) return;
        var from = Middle;
        var at = PushOutOfColliders(MoveWithCarrier(from));
        if (IsFlat)
        {
            at = Slide(at, movement with { Z = 0 });
            at.Z = from.Z;
            IsGrounded = false;
        }
        else
        {
            var side = movement with { Y = 0 };
            var start = at;
            if (side != default) at = Walk(at, side);
            MoveProgress = side == default ? 1 : RemoveHeight(at - start).Length() / side.Length();
            at = Fall(at, movement.Y);
            if (side != default || !IsGrounded) wayBack = default;
            else at = StepBackFromEdge(at);
        }
        if (at != from) Transform.Position += at - from;
    }

    /// <summary>Puts the character at a position, even if there are obstacles on the way.</summary>
    public void Teleport(Vector3 position)
    {
        Transform.Position = position;
        IsGrounded = false;
        carrier = null;
        wayBack = default;
    }

    private protected override RigidBodyShape CreateShape(Vector3 scale, out Vector3 center)
    {
        center = IsLying ? new Vector3(0, Radius, Radius - Height / 2) : Center;
        return IsLying ? new BoxShape(Radius * 2, Radius * 2, Height) : new RoundShape(Radius, HalfLength * 2);
    }

    private Vector3 MoveWithCarrier(Vector3 position)
    {
        // Ignore a disabled collider, because the character may have picked up the object on which they stood.
        if (carrier is not { IsRunning: true } || carrier.Transform.Matrix == carrierPlace
            || !Matrix4x4.Invert(carrierPlace, out var inverse))
            return position;
        return Vector3.Transform(position, inverse * carrier.Transform.Matrix);
    }

    /// <summary>Moves the character horizontally, and over low obstacles.</summary>
    private Vector3 Walk(Vector3 position, Vector3 movement)
    {
        var straight = Slide(position, movement);
        if (!IsGrounded || Step <= 0 || RemoveHeight(straight - position).Length() > movement.Length() * 0.99f) return straight;

        var up = Cast(position, Vector3.UnitY, Step, out _);
        var over = Slide(position + new Vector3(0, up, 0), movement);
        var down = Cast(over, -Vector3.UnitY, up + Skin, out var ground);
        var stepped = over - new Vector3(0, down, 0);
        // Only climb a step if there is solid ground on it, and if the character gets further that way.
        return CanStandOn(stepped, ground)
            && RemoveHeight(stepped - position).Length() > RemoveHeight(straight - position).Length() + 0.001f ? stepped : straight;
    }

    private Vector3 Fall(Vector3 position, float verticalMove)
    {
        if (verticalMove > 0)
        {
            IsGrounded = false;
            carrier = null;
            return position + new Vector3(0, Cast(position, Vector3.UnitY, verticalMove, out _), 0);
        }
        var free = Cast(position, -Vector3.UnitY, -verticalMove, out var ground);
        position.Y -= free;
        IsGrounded = CanStandOn(position, ground);
        carrier = IsGrounded ? ground.Collider : null;
        footing = ground.Point;
        if (carrier is not null) carrierPlace = carrier.Transform.Matrix;
        // Slide down ground that is too steep to stand on.
        if (ground.Collider is not null && !IsGrounded)
            position = Slide(position, AlignWithSurface(new Vector3(0, verticalMove + free, 0), ground.Normal));
        return position;
    }

    /// <summary>Moves a character who is standing still back from an edge, so that their feet don't hang in the air.</summary>
    private Vector3 StepBackFromEdge(Vector3 position)
    {
        var back = RemoveHeight(footing - position);
        var distance = back.Length();
        if (distance > 0.01f && !HasGroundBelow(position))
        {
            wayBack = back / distance * (distance + EdgeDistance);
            // If there is no ground behind the edge, as on a narrow rail, stand right above the edge.
            if (!HasGroundBelow(position + wayBack)) wayBack = back;
        }
        if (wayBack == default) return position;
        var step = Maths.MoveTowards(default, wayBack, StepBackSpeed * World.Time.Delta);
        wayBack -= step;
        return Walk(position, step);
    }

    private bool HasGroundBelow(Vector3 position)
    {
        // Ground also counts if it is up to one step below the character's feet.
        var reach = HalfLength + Radius + Skin + Step;
        foreach (var proxy in World.Physics.FindPossibleHits(new JBoundingBox(position - new Vector3(0, reach, 0), position)))
            if (IsObstacle(proxy, out var shape, out _) && shape.RayCast(position, -Vector3.UnitY, out _, out var depth) && depth <= reach)
                return true;
        return false;
    }

    private Vector3 Slide(Vector3 position, Vector3 movement)
    {
        var first = movement;
        for (var i = 0; i < MaxSlides; i++)
        {
            var length = movement.Length();
            if (length < 1e-5f) break;
            var direction = movement / length;
            var free = Cast(position, direction, length, out var wall);
            position += direction * free;
            if (wall.Collider is null) break;
            var normal = wall.Normal;
            // Treat a steep slope as a wall. Otherwise, a character could climb it by pushing against it.
            if (!IsFlat && normal.Y > 0 && !CanStandOn(normal)) normal = Maths.Normalize(normal with { Y = 0 });
            movement = AlignWithSurface(movement - direction * free, normal);
            // Stop before the character moves backwards. Otherwise, they would tremble in corners.
            if (Vector3.Dot(movement, first) <= 0) break;
        }
        return position;
    }

    private static Vector3 AlignWithSurface(Vector3 movement, Vector3 normal) =>
        movement - normal * MathF.Min(Vector3.Dot(movement, normal), 0);

    private static Vector3 RemoveHeight(Vector3 vector) => vector with { Y = 0 };

    /// <summary>
    /// Returns whether the character can stand on the ground below. At the edge of a step, the ground just behind the edge counts.
    /// </summary>
    private bool CanStandOn(Vector3 position, Hit ground)
    {
        if (ground.Collider is null) return false;
        if (CanStandOn(ground.Normal)) return true;
        var outward = Maths.Normalize(RemoveHeight(ground.Point - position));
        var above = ground.Point + outward * 0.02f + new Vector3(0, 0.05f, 0);
        foreach (var shape in ground.Collider.Shapes)
            if (shape.RayCast(above, -Vector3.UnitY, out var groundNormal, out var depth) && depth < 0.1f)
                return CanStandOn((Vector3)groundNormal);
        return false;
    }

    private bool CanStandOn(Vector3 groundNormal) => groundNormal.Y >= MathF.Cos(Slope * Angle.ToRadians) - 0.001f;

    /// <summary>Returns how far the character can move in a direction without coming too close to an obstacle.</summary>
    /// <param name="hit">The obstacle. Its collider is null if nothing is in the way.</param>
    private float Cast(Vector3 from, Vector3 direction, float maxDistance, out Hit hit)
    {
        hit = default;
        var reach = maxDistance + Skin;
        var capsule = SupportPrimitives.CreateCapsule(Radius, HalfLength);
        var size = new Vector3(Radius, Radius + HalfLength, Radius);
        var to = from + direction * reach;
        var nearest = reach;
        foreach (var proxy in World.Physics.FindPossibleHits(new JBoundingBox(Vector3.Min(from, to) - size, Vector3.Max(from, to) + size)))
        {
            if (!IsObstacle(proxy, out var shape, out var collider)) continue;
            if (!shape.Sweep(capsule, JQuaternion.Identity, from, direction, out _, out var point, out var found, out var lambda)) continue;
            Vector3 facing = found;
            if (facing == default || lambda >= nearest) continue;
            if (Vector3.Dot(facing, direction) > 0) facing = -facing;
            // Moving along a surface isn't a collision with it.
            if (Vector3.Dot(facing, direction) > -0.001f) continue;
            nearest = lambda;
            hit = new Hit(collider, point, facing, lambda);
        }
        if (hit.Collider is null) return maxDistance;
        Touched?.Invoke(hit.Collider, hit.Normal);
        return Math.Clamp(nearest - Skin, 0, maxDistance);
    }

    /// <summary>Moves the character out of overlapping colliders, by the shortest route.</summary>
    private Vector3 PushOutOfColliders(Vector3 position)
    {
        var radius = Radius + Touch;
        var capsule = SupportPrimitives.CreateCapsule(radius, HalfLength);
        var size = new Vector3(radius, radius + HalfLength, radius);
        for (var i = 0; i < 3; i++)
        {
            var push = Vector3.Zero;
            foreach (var proxy in World.Physics.FindPossibleHits(new JBoundingBox(position - size, position + size)))
            {
                if (!IsObstacle(proxy, out var shape, out _)) continue;
                var body = shape.RigidBody!;
                if (!NarrowPhase.Collision(
                    capsule, shape, JQuaternion.Identity, body.Orientation, position, body.Position,
                    out var own, out var others, out _, out var depth))
                    continue;
                if (depth <= 0.0001f) continue;
                push += (Vector3)(others - own);
            }
            if (push == default) break;
            position += IsFlat ? push with { Z = 0 } : push;
        }
        return position;
    }

    private bool IsObstacle(IDynamicTreeProxy proxy, out RigidBodyShape shape, out Collider collider)
    {
        shape = (RigidBodyShape)proxy;
        collider = ((IColliderShape)proxy).Owner;
        return !collider.IsTrigger
            && collider is not CapsuleCharacter
            && World.Physics.Meet(Object.Layer, collider.Object.Layer)
            && !IsOwnCollider(collider);
    }

    /// <summary>Returns whether a collider belongs to the character or to something that they are carrying.</summary>
    private bool IsOwnCollider(Collider collider)
    {
        for (var at = collider.Object; at is not null; at = at.Parent)
            if (at == Object) return true;
        return false;
    }
}
