using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>
/// A solid shape for physics, or a trigger that only detects what overlaps it. The collider moves with the nearest <see cref="Body"/> on
/// its object or above it.
/// </summary>
public abstract class Collider : Component, ITransformWatcher
{
    private readonly List<RigidBodyShape> shapes = [];
    private RigidBody? anchor;
    private bool isMoved;
    private Vector3 scale;
    private Vector3 placed;
    private Quaternion turned;

    /// <summary>
    /// Whether the collider is a trigger. Triggers don't stop anything, but they notify <see cref="ITriggerListener"/>s of objects that
    /// overlap them.
    /// </summary>
    public bool IsTrigger
    {
        get;
        set
        {
            if (field == value) return;
            var isThere = shapes.Count > 0;
            if (isThere) RemoveFromPhysics();
            field = value;
            if (isThere) AddToPhysics();
        }
    }

    public Vector3 Center
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RebuildShapes();
        }
    }

    /// <summary>How much speed is left after a bounce, from 0 to 1.</summary>
    public float Bounce
    {
        get;
        set
        {
            field = value;
            if (shapes.Count > 0) PhysicsSpace.ApplyFrictionAndBounce(this, Anchor);
        }
    }

    public float Friction
    {
        get;
        set
        {
            field = value;
            if (shapes.Count > 0) PhysicsSpace.ApplyFrictionAndBounce(this, Anchor);
        }
    } = 0.4f;

    /// <summary>The body to which the collider belongs, or null.</summary>
    [NotASetting]
    public Body? Body { get; private set; }

    /// <summary>
    /// Two opposite corners of the smallest box around the collider, in world coordinates. The box is parallel to the world's axes.
    /// </summary>
    public (Vector3 Min, Vector3 Max) Bounds
    {
        get
        {
            World.Physics.ApplyMovements();
            if (shapes.Count == 0) return (Transform.Position, Transform.Position);
            var box = shapes[0].WorldBoundingBox;
            foreach (var shape in shapes) box = JBoundingBox.CreateMerged(box, shape.WorldBoundingBox);
            return (box.Min, box.Max);
        }
    }

    internal List<RigidBodyShape> Shapes => shapes;

    /// <summary>The collider's number in the order in which colliders were added.</summary>
    internal int Number { get; set; }

    /// <summary>Whether the collider can move. Overlaps with triggers are only checked for colliders that can.</summary>
    internal bool CanMove => Body is not null || this is CapsuleCharacter;

    /// <summary>
    /// Returns the point of the collider that is closest to another point. A point inside the collider is returned unchanged.
    /// </summary>
    public Vector3 GetClosestPoint(Vector3 point)
    {
        World.Physics.ApplyMovements();
        var nearest = point;
        var shortest = float.MaxValue;
        var probe = Jitter2.Collision.SupportPrimitives.CreatePoint();
        foreach (var shape in shapes)
        {
            if (!shape.Distance(probe, JQuaternion.Identity, point, out _, out var found, out _, out var distance)) return point;
            if (distance >= shortest) continue;
            shortest = distance;
            nearest = found;
        }
        return nearest;
    }

    void ITransformWatcher.OnMoved()
    {
        if (isMoved) return;
        isMoved = true;
        World.Physics.Moved.Add(this);
    }

    protected override void OnEnable()
    {
        Body = FindBody();
        Transform.AddWatcher(this);
        Object.Dying += RemoveFromPhysics;
        AddToPhysics();
    }

    protected override void OnDisable()
    {
        Transform.RemoveWatcher(this);
        Object.Dying -= RemoveFromPhysics;
        RemoveFromPhysics();
    }

    /// <summary>Creates the collider's physics shape.</summary>
    /// <param name="scale">The object's scale in the world.</param>
    /// <param name="center">The shape's centre, relative to the object.</param>
    private protected abstract RigidBodyShape CreateShape(Vector3 scale, out Vector3 center);

    /// <summary>Returns one shape for each triangle of a mesh collider, or null for other colliders.</summary>
    private protected virtual IEnumerable<RigidBodyShape>? CreateMeshShapes(Vector3 scale) => null;

    /// <summary>Creates the physics shapes again, after a setting has changed.</summary>
    private protected void RebuildShapes()
    {
        if (shapes.Count == 0) return;
        RemoveShapes();
        AddShapes();
    }

    internal void ApplyTransformToPhysics()
    {
        isMoved = false;
        if (!IsRunning || shapes.Count == 0) return;
        if (!Maths.AreClose(Transform.Scale, scale)) RebuildShapes();
        if (anchor is not null)
        {
            anchor.Position = Transform.Position;
            anchor.Orientation = Transform.Rotation;
            return;
        }
        // Physics already moves the shapes together with their body, so only update those that have moved within the body.
        var (place, turn) = GetPoseInBody();
        if (Maths.AreClose(place, placed) && MathF.Abs(Quaternion.Dot(turn, turned)) > 0.999999f) return;
        (placed, turned) = (place, turn);
        foreach (var shape in shapes)
            if (shape is SolidShape solid) solid.SetPoseInBody(place, turn);
    }

    /// <summary>Attaches the collider to the nearest body on its object or above it. Bodies that are being removed are ignored.</summary>
    internal void JoinNearestBody()
    {
        if (shapes.Count == 0 || FindBody() == Body) return;
        RemoveFromPhysics();
        Body = FindBody();
        AddToPhysics();
    }

    internal RigidBody Anchor => anchor ?? Body!.Solid;

    private Body? FindBody()
    {
        for (var at = Object; at is not null; at = at.Parent)
            if (at.Get<Body>() is { Enabled: true, IsLeaving: false } body) return body;
        return null;
    }

    /// <summary>Returns the collider's position and rotation relative to its body. Both are zero if it has no body.</summary>
    private (Vector3 Place, Quaternion Turn) GetPoseInBody()
    {
        if (Body is not { } body) return (default, Quaternion.Identity);
        var back = Quaternion.Inverse(body.Transform.Rotation);
        return (Vector3.Transform(Transform.Position - body.Transform.Position, back), Quaternion.Normalize(back * Transform.Rotation));
    }

    private void AddToPhysics()
    {
        AddShapes();
        World.Physics.Add(this);
    }

    private void AddShapes()
    {
        scale = Transform.Scale;
        (placed, turned) = GetPoseInBody();
        if (Body is null) anchor = World.Physics.CreateOwnRigidBody(this);
        if (CreateMeshShapes(scale) is { } mesh) shapes.AddRange(mesh);
        else
        {
            var shape = new SolidShape(this, CreateShape(scale, out var center), center);
            shape.SetPoseInBody(placed, turned);
            shapes.Add(shape);
        }
        World.Physics.Attach(this, Anchor);
    }

    private void RemoveShapes()
    {
        World.Physics.Detach(this, Anchor);
        shapes.Clear();
        if (anchor is not null) World.Physics.Remove(anchor);
        anchor = null;
    }

    private void RemoveFromPhysics()
    {
        if (shapes.Count == 0) return;
        RemoveShapes();
        World.Physics.Remove(this);
    }
}
