using System.Numerics;

namespace Engine;

/// <summary>A ball on a <see cref="BallTable"/>.</summary>
public sealed class RollingBall
{
    public Vector2 Position { get; set; }

    public Vector2 Velocity { get; set; }

    /// <summary>The spin around each axis, in radians per second.</summary>
    public Vector3 Spin { get; set; }

    public Quaternion Rotation { get; set; } = Quaternion.Identity;

    /// <summary>Whether the ball is on the table. It is false after the ball has fallen into a pocket.</summary>
    public bool IsOnTable { get; set; } = true;

    public bool IsAtRest => Velocity == default && Spin == default;

    public void Stop() => (Velocity, Spin) = (default, default);

    /// <summary>Hits the ball with a cue.</summary>
    /// <param name="velocity">The ball's speed and direction after the hit.</param>
    /// <param name="offset">Where the cue hits the ball, as a fraction of its radius. It is measured from the ball's centre, to the
    /// player's right and upwards.</param>
    public void Strike(Vector2 velocity, Vector2 offset)
    {
        Velocity = velocity;
        // A ball's moment of inertia is two fifths of its mass times its radius squared. Up is towards negative z.
        var spin = velocity.Length() / (0.4f * BallTable.Radius);
        var way = Maths.Normalize(new Vector3(velocity, 0));
        Spin = spin * (offset.Y * new Vector3(way.Y, -way.X, 0) + offset.X * new Vector3(0, 0, 1));
    }
}
