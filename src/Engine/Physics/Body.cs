using System.Numerics;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>Lets an object move as one solid body with all colliders below it. Physics moves the body, unless it is kinematic.</summary>
public sealed class Body : Component, ITransformWatcher
{
    private RigidBody? solid;
    private bool isTakingPose;
    private bool isMoved;
    private (Vector3 Position, Quaternion Rotation)? goal;

    /// <summary>Whether code moves the body instead of physics. It then pushes other bodies, but nothing pushes it.</summary>
    public bool IsKinematic
    {
        get;
        set
        {
            field = value;
            if (solid is null) return;
            solid.MotionType = value ? MotionType.Kinematic : MotionType.Dynamic;
            // Stop the body. Otherwise, physics would keep moving it, and the object would jump as soon as it is no longer kinematic.
            if (value) solid.Velocity = solid.AngularVelocity = default;
        }
    }

    public bool HasGravity
    {
        get;
        set
        {
            field = value;
            if (solid is not null) solid.AffectedByGravity = value;
        }
    } = true;

    public float Mass
    {
        get;
        set
        {
            field = value;
            if (solid is { Shapes.Count: > 0 }) solid.SetMassInertia(value);
        }
    } = 1;

    /// <summary>The fractions of its speed and its spin that the body loses in each physics step.</summary>
    public Vector2 Damping
    {
        get;
        set
        {
            field = value;
            if (solid is not null) solid.Damping = (value.X, value.Y);
        }
    } = new(0.002f, 0.005f);

    /// <summary>The directions in which the body can't move, and the axes around which it can't turn.</summary>
    public BodyAxes Frozen
    {
        get;
        set
        {
            field = value;
            if (solid is not null) solid.AllowedMotion = MotionAxes.All & ~(MotionAxes)value;
        }
    }

    /// <summary>The fastest spin, in radians per second.</summary>
    public float MostSpin { get; set; } = 50;

    [NotASetting]
    public Vector3 Velocity
    {
        get => solid?.Velocity ?? default;
        set
        {
            if (solid is not null && !IsKinematic) solid.Velocity = value;
        }
    }

    /// <summary>The spin around each axis, in radians per second.</summary>
    [NotASetting]
    public Vector3 Spin
    {
        get => solid?.AngularVelocity ?? default;
        set
        {
            if (solid is not null && !IsKinematic) solid.AngularVelocity = value;
        }
    }

    public bool IsSleeping => solid is { IsActive: false };

    internal bool IsLeaving { get; private set; }

    internal RigidBody Solid => solid ??= World.Physics.CreateRigidBody(this);

    public void AddImpulse(Vector3 impulse) => solid?.ApplyImpulse(impulse);

    public void AddImpulse(Vector3 impulse, Vector3 point) => solid?.ApplyImpulse(impulse, point);

    /// <summary>Changes the body's speed, independently of its mass.</summary>
    public void AddVelocity(Vector3 change) => Velocity += change;

    /// <summary>Applies a turning force during the next physics step.</summary>
    public void AddTorque(Vector3 torque)
    {
        if (solid is null) return;
        Wake();
        solid.Torque += torque;
    }

    /// <summary>
    /// Moves the body to a position. A kinematic body moves there during the next physics step, and pushes other bodies away.
    /// </summary>
    public void MoveTo(Vector3 position, Quaternion? rotation = null)
    {
        if (IsKinematic && solid is not null)
        {
            goal = (position, rotation ?? Transform.Rotation);
            return;
        }
        Transform.Position = position;
        if (rotation is { } turn) Transform.Rotation = turn;
    }

    public void Sleep() => solid?.SetActivationState(false);

    public void Wake() => solid?.SetActivationState(true);

    void ITransformWatcher.OnMoved()
    {
        if (isMoved || isTakingPose) return;
        isMoved = true;
        World.Physics.MovedBodies.Add(this);
    }

    protected override void OnEnable()
    {
        IsLeaving = false;
        _ = Solid;
        Transform.AddWatcher(this);
        Object.Dying += RemoveFromPhysics;
        UpdateBodiesOfColliders();
    }

    protected override void OnDisable()
    {
        Transform.RemoveWatcher(this);
        Object.Dying -= RemoveFromPhysics;
        // Detach the colliders from this body, because they may stay active without it.
        IsLeaving = true;
        if (Object is { IsActiveInTree: true, IsDying: false }) UpdateBodiesOfColliders();
        RemoveFromPhysics();
    }

    /// <summary>Tells physics that code or an animation has moved the object.</summary>
    internal void ApplyTransformToPhysics()
    {
        isMoved = false;
        if (solid is null) return;
        solid.Position = Transform.Position;
        solid.Orientation = Transform.Rotation;
        solid.SetActivationState(true);
    }

    internal void PrepareStep(float deltaSeconds)
    {
        if (solid is null) return;
        if (goal is { } to) SetSpeedToReach(solid, to.Position, to.Rotation, deltaSeconds);
        if (!Transform.IsUsableLength(solid.Velocity.LengthSquared() + solid.AngularVelocity.LengthSquared()))
            solid.Velocity = solid.AngularVelocity = default;
    }

    /// <summary>Moves the object to where physics has moved the body.</summary>
    internal void ApplyPhysicsToTransform()
    {
        if (solid is null) return;
        if (goal is { } to)
        {
            goal = null;
            solid.Velocity = default;
            solid.AngularVelocity = default;
            Transform.Position = to.Position;
            Transform.Rotation = to.Rotation;
        }
        if (IsKinematic) return;
        var spin = (Vector3)solid.AngularVelocity;
        if (spin.LengthSquared() > MostSpin * MostSpin) solid.AngularVelocity = Maths.Normalize(spin) * MostSpin;
        if (!solid.IsActive) return;
        isTakingPose = true;
        Transform.Position = solid.Position;
        Transform.Rotation = (Quaternion)solid.Orientation;
        // Read the matrix. Otherwise, the object wouldn't report its next movement.
        _ = Transform.Matrix;
        isTakingPose = false;
    }

    /// <summary>Gives a kinematic body the speed at which it reaches its new position in one physics step.</summary>
    private void SetSpeedToReach(RigidBody solid, Vector3 position, Quaternion rotation, float deltaSeconds)
    {
        solid.Velocity = (position - Transform.Position) / deltaSeconds;
        var turn = rotation * Quaternion.Inverse(Transform.Rotation);
        if (turn.W < 0) turn = -turn;
        var axis = Maths.Normalize(new Vector3(turn.X, turn.Y, turn.Z));
        solid.AngularVelocity = axis * (2 * MathF.Acos(Math.Clamp(turn.W, -1, 1)) / deltaSeconds);
        Wake();
    }

    private void UpdateBodiesOfColliders()
    {
        foreach (var collider in Object.GetAllBelow<Collider>()) collider.JoinNearestBody();
    }

    private void RemoveFromPhysics()
    {
        if (solid is null) return;
        World.Physics.Remove(this, solid);
        solid = null;
        goal = null;
    }
}
