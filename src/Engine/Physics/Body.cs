using System.Numerics;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>
/// Makes the colliders on its object and below it move as one: by physics when it is free, by its object when it is
/// kinematic.
/// </summary>
public sealed class Body : Component, ITransformWatcher
{
    private RigidBody? solid;
    private bool isTakingPose;
    private bool isMoved;
    private (Vector3 Position, Quaternion Rotation)? goal;

    /// <summary>Pushes others and is pushed by nothing.</summary>
    public bool IsKinematic
    {
        get;
        set
        {
            field = value;
            if (solid is null) return;
            solid.MotionType = value ? MotionType.Kinematic : MotionType.Dynamic;
            // Else physics would carry it on from where its object stands, and show it there as soon as it is free again.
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

    /// <summary>The share of speed and of spin that is lost within a step.</summary>
    public Vector2 Damping
    {
        get;
        set
        {
            field = value;
            if (solid is not null) solid.Damping = (value.X, value.Y);
        }
    } = new(0.002f, 0.005f);

    /// <summary>Movements that the body refuses.</summary>
    public BodyAxes Frozen
    {
        get;
        set
        {
            field = value;
            if (solid is not null) solid.AllowedMotion = MotionAxes.All & ~(MotionAxes)value;
        }
    }

    /// <summary>The fastest spin, in radians a second.</summary>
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

    /// <summary>The spin, in radians a second about each axis.</summary>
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

    internal RigidBody Solid => solid ??= World.Physics.MakeBody(this);

    public void AddImpulse(Vector3 impulse) => solid?.ApplyImpulse(impulse);

    public void AddImpulse(Vector3 impulse, Vector3 point) => solid?.ApplyImpulse(impulse, point);

    /// <summary>Adds speed whatever the body's mass is.</summary>
    public void AddVelocity(Vector3 change) => Velocity += change;

    /// <summary>Turns the body for the length of the next step.</summary>
    public void AddTorque(Vector3 torque)
    {
        if (solid is null) return;
        Wake();
        solid.Torque += torque;
    }

    /// <summary>
    /// Moves a kinematic body to a pose within the next step, so that it pushes what is in its way. A free one is put
    /// there at once.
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
        Transform.Watch(this);
        Object.Dying += Leave;
        TellColliders();
    }

    protected override void OnDisable()
    {
        Transform.Unwatch(this);
        Object.Dying -= Leave;
        // The colliders may stay without the body.
        IsLeaving = true;
        if (Object is { IsActiveInTree: true, IsDying: false }) TellColliders();
        Leave();
    }

    /// <summary>Brings a pose that code or a clip gave the object to physics.</summary>
    internal void TakeMove()
    {
        isMoved = false;
        if (solid is null) return;
        solid.Position = Transform.Position;
        solid.Orientation = Transform.Rotation;
        solid.SetActivationState(true);
    }

    internal void BeginMove(float seconds)
    {
        if (solid is null) return;
        if (goal is { } to) Aim(solid, to.Position, to.Rotation, seconds);
        if (!Transform.IsSound(solid.Velocity.LengthSquared() + solid.AngularVelocity.LengthSquared()))
            solid.Velocity = solid.AngularVelocity = default;
    }

    /// <summary>Brings the pose that physics gave the body to its object.</summary>
    internal void GivePose()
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
        // Reading the matrix makes the object tell its next move again.
        _ = Transform.Matrix;
        isTakingPose = false;
    }

    /// <summary>Gives a kinematic body the speed that brings it to its goal within the step.</summary>
    private void Aim(RigidBody solid, Vector3 position, Quaternion rotation, float seconds)
    {
        solid.Velocity = (position - Transform.Position) / seconds;
        var turn = rotation * Quaternion.Inverse(Transform.Rotation);
        if (turn.W < 0) turn = -turn;
        var axis = Maths.Normalize(new Vector3(turn.X, turn.Y, turn.Z));
        solid.AngularVelocity = axis * (2 * MathF.Acos(Math.Clamp(turn.W, -1, 1)) / seconds);
        Wake();
    }

    private void TellColliders()
    {
        foreach (var collider in Object.GetAllBelow<Collider>()) collider.FindBodyAgain();
    }

    private void Leave()
    {
        if (solid is null) return;
        World.Physics.Remove(this, solid);
        solid = null;
        goal = null;
    }
}
