using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using JitterWorld = Jitter2.World;

namespace Engine;

/// <summary>The physics simulation of a world, with all of its colliders and bodies.</summary>
public sealed partial class PhysicsSpace : IDisposable, IBroadPhaseFilter
{
    /// <summary>How many new shapes there must be before the search tree is optimised.</summary>
    private const int MinShapesToOptimize = 500;

    /// <summary>How many physics steps to wait before the search tree is optimised. By then, new objects have come to rest.</summary>
    private const int StepsToRest = 60;

    private readonly World world;
    private readonly JitterWorld space = new() { AllowDeactivation = true };
    private readonly List<Body> bodies = [];
    private readonly uint[] passing = new uint[32];
    private int unsorted;
    private int stepsUnsorted;

    internal PhysicsSpace(World world)
    {
        this.world = world;
        space.BroadPhaseFilter = this;
        space.DynamicTree.Filter = (a, b) =>
            a is not RigidBodyShape first || b is not RigidBodyShape second || first.RigidBody != second.RigidBody;
        space.PreSubStep += _ => ApplyBounceThreshold();
        Gravity = new Vector3(0, -9.81f, 0);
    }

    public Vector3 Gravity
    {
        get => space.Gravity;
        set => space.Gravity = value;
    }

    /// <summary>How many times each contact is calculated in a physics step. Higher values are more accurate, but slower.</summary>
    public int SolverIterations
    {
        get => space.SolverIterations.Item1;
        set => space.SolverIterations = (value, space.SolverIterations.Item2);
    }

    /// <summary>The speed below which a body falls asleep, in units per second.</summary>
    public float SleepSpeed
    {
        get;
        set
        {
            field = value;
            foreach (var body in bodies) body.Solid.DeactivationThreshold = (value, value);
        }
    } = 0.1f;

    internal List<Collider> Moved { get; } = [];

    internal List<Body> MovedBodies { get; } = [];

    /// <summary>Lets objects on these two layers pass through each other.</summary>
    public void Pass(Layer firstLayer, Layer secondLayer)
    {
        passing[firstLayer.Index] |= 1u << secondLayer.Index;
        passing[secondLayer.Index] |= 1u << firstLayer.Index;
    }

    public void Dispose() => space.Dispose();

    bool IBroadPhaseFilter.Filter(IDynamicTreeProxy proxyA, IDynamicTreeProxy proxyB) =>
        proxyA is IColliderShape { Owner: var a }
            && proxyB is IColliderShape { Owner: var b }
            && !a.IsTrigger
            && !b.IsTrigger
            && Meet(a.Object.Layer, b.Object.Layer);

    internal bool Meet(Layer firstLayer, Layer secondLayer) => (passing[firstLayer.Index] & 1u << secondLayer.Index) == 0;

    /// <summary>Runs one physics step, and notifies components of contacts and triggers.</summary>
    internal void Step(float deltaSeconds)
    {
        ApplyMovements();
        if (bodies.Count > 0)
        {
            foreach (var body in bodies) body.PrepareStep(deltaSeconds);
            space.Step(deltaSeconds, multiThread: false);
            foreach (var body in bodies) body.ApplyPhysicsToTransform();
            ApplyMovements();
            NotifyContactListeners();
        }
        UpdateTriggerOverlaps();
        if (unsorted > MinShapesToOptimize && ++stepsUnsorted > StepsToRest) OptimizeSearchTree();
    }

    /// <summary>
    /// Applies all movements of objects to the physics simulation, so that queries find the objects in their new positions.
    /// </summary>
    internal void ApplyMovements()
    {
        if (MovedBodies.Count > 0)
        {
            foreach (var body in MovedBodies) body.ApplyTransformToPhysics();
            MovedBodies.Clear();
        }
        if (Moved.Count == 0) return;
        for (var i = 0; i < Moved.Count; i++) Moved[i].ApplyTransformToPhysics();
        Moved.Clear();
    }

    internal RigidBody CreateOwnRigidBody(Collider collider)
    {
        var anchor = space.CreateRigidBody();
        anchor.MotionType = collider is CapsuleCharacter ? MotionType.Kinematic : MotionType.Static;
        anchor.Position = collider.Transform.Position;
        anchor.Orientation = collider.Transform.Rotation;
        return anchor;
    }

    internal RigidBody CreateRigidBody(Body body)
    {
        var solid = space.CreateRigidBody();
        solid.Position = body.Transform.Position;
        solid.Orientation = body.Transform.Rotation;
        solid.MotionType = body.IsKinematic ? MotionType.Kinematic : MotionType.Dynamic;
        solid.AffectedByGravity = body.HasGravity;
        solid.Damping = (body.Damping.X, body.Damping.Y);
        solid.AllowedMotion = MotionAxes.All & ~(MotionAxes)body.Frozen;
        solid.DeactivationThreshold = (SleepSpeed, SleepSpeed);
        solid.Tag = body;
        solid.BeginCollide += arbiter => AddContact(solid, arbiter);
        solid.EndCollide += arbiter => RemoveContact(solid, arbiter);
        bodies.Add(body);
        return solid;
    }

    internal void Attach(Collider collider, RigidBody rigidBody)
    {
        foreach (var shape in collider.Shapes) rigidBody.AddShape(shape, MassInertiaUpdateMode.Preserve);
        unsorted += collider.Shapes.Count;
        ApplyFrictionAndBounce(collider, rigidBody);
        if (collider.Body is { } body && collider.Shapes.Count > 0) rigidBody.SetMassInertia(body.Mass);
    }

    internal static void ApplyFrictionAndBounce(Collider collider, RigidBody rigidBody)
    {
        if (collider.IsTrigger) return;
        rigidBody.Friction = collider.Friction;
        rigidBody.Restitution = collider.Bounce;
    }

    internal void Detach(Collider collider, RigidBody rigidBody)
    {
        RemoveContactsOf(collider);
        if (!rigidBody.IsValid) return;
        foreach (var shape in collider.Shapes)
            if (shape.RigidBody == rigidBody) rigidBody.RemoveShape(shape, MassInertiaUpdateMode.Preserve);
    }

    internal void Remove(RigidBody rigidBody) => space.Remove(rigidBody);

    internal void Remove(Body body, RigidBody rigidBody)
    {
        bodies.Remove(body);
        space.Remove(rigidBody);
    }

    /// <summary>Regroups the shapes in the search tree after a scene was loaded. This makes queries twice as fast.</summary>
    private void OptimizeSearchTree()
    {
        (unsorted, stepsUnsorted) = (0, 0);
        space.DynamicTree.Optimize(new Random(1).NextDouble, sweeps: 1, chance: 0.05f, incremental: false);
    }
}
