using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>
/// A shape that others bump into, or walk through when it is a trigger. It follows its object, moved, animated or scaled.
/// With a <see cref="Body"/> on the object or above it, it is a part of that body.
/// </summary>
public abstract class Collider : Component, ITransformWatcher
{
    private readonly List<RigidBodyShape> shapes = [];
    private RigidBody? anchor;
    private bool isMoved;
    private Vector3 scale;
    private Vector3 placed;
    private Quaternion turned;

    /// <summary>Overlaps are told to <see cref="ITriggerListener"/>s; nothing is stopped.</summary>
    public bool IsTrigger
    {
        get;
        set
        {
            if (field == value) return;
            var isThere = shapes.Count > 0;
            if (isThere) Leave();
            field = value;
            if (isThere) Join();
        }
    }

    public Vector3 Center
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Rebuild();
        }
    }

    /// <summary>How much speed a bounce gives back, 0 to 1.</summary>
    public float Bounce
    {
        get;
        set
        {
            field = value;
            if (shapes.Count > 0) PhysicsSpace.GiveSurface(this, Anchor);
        }
    }

    public float Friction
    {
        get;
        set
        {
            field = value;
            if (shapes.Count > 0) PhysicsSpace.GiveSurface(this, Anchor);
        }
    } = 0.4f;

    /// <summary>The body that this is a part of, or none.</summary>
    [NotASetting]
    public Body? Body { get; private set; }

    /// <summary>The box around the collider in the world.</summary>
    public (Vector3 Min, Vector3 Max) Bounds
    {
        get
        {
            World.Physics.TakeMoves();
            if (shapes.Count == 0) return (Transform.Position, Transform.Position);
            var box = shapes[0].WorldBoundingBox;
            foreach (var shape in shapes) box = JBoundingBox.CreateMerged(box, shape.WorldBoundingBox);
            return (box.Min, box.Max);
        }
    }

    internal List<RigidBodyShape> Shapes => shapes;

    /// <summary>Its place in the order in which colliders came.</summary>
    internal int Number { get; set; }

    /// <summary>Someone who moves: without one such collider in a pair, triggers are silent.</summary>
    internal bool CanMeetTriggers => Body is not null || this is CapsuleCharacter;

    /// <summary>The point of the collider that is closest to another point; that point itself when it lies inside.</summary>
    public Vector3 ClosestPoint(Vector3 point)
    {
        World.Physics.TakeMoves();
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
        Transform.Watch(this);
        Object.Dying += Leave;
        Join();
    }

    protected override void OnDisable()
    {
        Transform.Unwatch(this);
        Object.Dying -= Leave;
        Leave();
    }

    /// <summary>Makes the solid at a scale.</summary>
    /// <param name="center">Its middle within the collider.</param>
    private protected abstract RigidBodyShape MakeSolid(Vector3 scale, out Vector3 center);

    /// <summary>Makes the triangles of a collider that is no simple solid.</summary>
    private protected virtual IEnumerable<RigidBodyShape>? MakeMesh(Vector3 scale) => null;

    /// <summary>Makes the shapes anew after a setting has changed.</summary>
    private protected void Rebuild()
    {
        if (shapes.Count == 0) return;
        Remove();
        Build();
    }

    internal void TakeMove()
    {
        isMoved = false;
        if (!IsRunning || shapes.Count == 0) return;
        if (!Maths.Near(Transform.Scale, scale)) Rebuild();
        if (anchor is not null)
        {
            anchor.Position = Transform.Position;
            anchor.Orientation = Transform.Rotation;
            return;
        }
        // The body carries its shapes; only those that moved within it are placed anew.
        var (place, turn) = PlaceInBody();
        if (Maths.Near(place, placed) && MathF.Abs(Quaternion.Dot(turn, turned)) > 0.999999f) return;
        (placed, turned) = (place, turn);
        foreach (var shape in shapes)
            if (shape is SolidShape solid) solid.Place(place, turn);
    }

    /// <summary>Joins the body that has come, or leaves the one that goes.</summary>
    internal void FindBodyAgain()
    {
        if (shapes.Count == 0 || FindBody() == Body) return;
        Leave();
        Body = FindBody();
        Join();
    }

    internal RigidBody Anchor => anchor ?? Body!.Solid;

    private Body? FindBody()
    {
        for (var at = Object; at is not null; at = at.Parent)
            if (at.Get<Body>() is { Enabled: true, IsLeaving: false } body) return body;
        return null;
    }

    /// <summary>Where the collider stands within its body; at the origin when it has none.</summary>
    private (Vector3 Place, Quaternion Turn) PlaceInBody()
    {
        if (Body is not { } body) return (default, Quaternion.Identity);
        var back = Quaternion.Inverse(body.Transform.Rotation);
        return (Vector3.Transform(Transform.Position - body.Transform.Position, back), Quaternion.Normalize(back * Transform.Rotation));
    }

    private void Join()
    {
        Build();
        World.Physics.Add(this);
    }

    private void Build()
    {
        scale = Transform.Scale;
        (placed, turned) = PlaceInBody();
        if (Body is null) anchor = World.Physics.MakeAnchor(this);
        if (MakeMesh(scale) is { } mesh) shapes.AddRange(mesh);
        else
        {
            var shape = new SolidShape(this, MakeSolid(scale, out var center), center);
            shape.Place(placed, turned);
            shapes.Add(shape);
        }
        World.Physics.Attach(this, Anchor);
    }

    private void Remove()
    {
        World.Physics.Detach(this, Anchor);
        shapes.Clear();
        if (anchor is not null) World.Physics.Remove(anchor);
        anchor = null;
    }

    private void Leave()
    {
        if (shapes.Count == 0) return;
        Remove();
        World.Physics.Remove(this);
    }
}
