using System.Numerics;

namespace Engine;

/// <summary>One ball of a <see cref="BallTable"/>.</summary>
public sealed class RollingBall
{
    public Vector2 Position { get; set; }

    public Vector2 Velocity { get; set; }

    /// <summary>The spin in radians a second about each axis. A ball that rolls turns about an axis in the cloth.</summary>
    public Vector3 Spin { get; set; }

    public Quaternion Rotation { get; set; } = Quaternion.Identity;

    /// <summary>False once it has fallen into a pocket.</summary>
    public bool IsOnTable { get; set; } = true;

    public bool IsAtRest => Velocity == default && Spin == default;

    public void Stop() => (Velocity, Spin) = (default, default);

    /// <summary>Strikes the ball with a cue.</summary>
    /// <param name="velocity">The speed that it takes in the cloth.</param>
    /// <param name="offset">Where the cue meets it, from its middle, as a share of its radius: to the striker's right and up.</param>
    public void Strike(Vector2 velocity, Vector2 offset)
    {
        Velocity = velocity;
        // A ball's moment of inertia is two fifths of its mass times its radius squared; up is toward negative z.
        var spin = velocity.Length() / (0.4f * BallTable.Radius);
        var way = Maths.Normalize(new Vector3(velocity, 0));
        Spin = spin * (offset.Y * new Vector3(way.Y, -way.X, 0) + offset.X * new Vector3(0, 0, 1));
    }
}
