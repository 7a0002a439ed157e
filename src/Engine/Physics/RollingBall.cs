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
    /// <param name="cueOffset">How far the cue hits to the right of the ball's centre and above it, as fractions of the radius.</param>
    public void Strike(Vector2 velocity, Vector2 cueOffset)
    {
        Velocity = velocity;
        // The factor 0.4 comes from the moment of inertia of a solid ball.
        var spin = velocity.Length() / (0.4f * BallTable.Radius);
        var way = Maths.Normalize(new Vector3(velocity, 0));
        Spin = spin * (cueOffset.Y * new Vector3(way.Y, -way.X, 0) + cueOffset.X * new Vector3(0, 0, 1));
    }
}
