namespace Client;

/// <summary>The position and movement of one billiard ball, as sent by the client that simulates the shot.</summary>
internal readonly record struct BallState
{
    public Vector3 position { get; init; }

    public Vector3 velocity { get; init; }

    public Vector3 angleVelocity { get; init; }

    public Quaternion rotation { get; init; }

    /// <summary>Whether the ball is still on the table.</summary>
    public bool ballActive { get; init; }

    public static BallState FromMessage(DefProto.Billiards.Types.Ball.Types.Transform pose, bool isPotted) => new()
    {
        position = pose.Position,
        velocity = pose.Speed,
        angleVelocity = pose.AngularSpeed,
        rotation = pose.Rotation,
        ballActive = !isPotted,
    };

    /// <summary>Returns whether no state has been received for this ball yet.</summary>
    public bool IsUndefined() =>
        position.LengthSquared() < 1e-10f && velocity.LengthSquared() < 1e-10f && angleVelocity.LengthSquared() < 1e-10f;
}
