using System.Numerics;

namespace Engine;

/// <summary>
/// Simulates a billiard table with six pockets and 16 balls. Ball 0 is white. The table lies in the x-y plane, and is seen from negative z.
/// </summary>
public sealed partial class BallTable
{
    public const int Count = 16;
    public const float Radius = 0.19f;

    /// <summary>The white ball's speed for each step of a shot's power, in units per second. The strongest shot has 50 steps.</summary>
    public const float SpeedPerPowerStep = 0.42f;

    private const float Friction = 1.8f;
    private const float RollingLoss = 0.42f;
    private const float TwistLoss = 14;
    private const float BallBounce = 0.97f;
    private const float CushionBounce = 0.86f;
    private const float CushionGrip = 0.16f;
    private const float Rest = 0.012f;
    private const float MaxStepDistance = 0.05f;

    /// <summary>The pairs of balls that touch, sorted by when they collided.</summary>
    private readonly List<(float When, int First, int Second)> contacts = [];

    public BallTable()
    {
        for (var i = 0; i < Count; i++) Balls[i] = new RollingBall();
    }

    public RollingBall[] Balls { get; } = new RollingBall[Count];

    public bool IsMoving => Array.Exists(Balls, ball => ball is { IsOnTable: true, IsAtRest: false });

    /// <summary>Called when two balls collide, with their numbers and the speed of the impact.</summary>
    public Action<int, int, float>? BallsCollided { get; set; }

    /// <summary>Called when a ball hits a cushion, with its number and speed.</summary>
    public Action<int, float>? CushionHit { get; set; }

    /// <summary>Called when a ball falls into a pocket, with the numbers of the ball and the pocket.</summary>
    public Action<int, int>? BallPotted { get; set; }

    public BallTable Copy()
    {
        var copy = new BallTable();
        for (var i = 0; i < Count; i++)
        {
            var (from, to) = (Balls[i], copy.Balls[i]);
            (to.Position, to.Velocity, to.Spin, to.Rotation, to.IsOnTable) =
                (from.Position, from.Velocity, from.Spin, from.Rotation, from.IsOnTable);
        }
        return copy;
    }

    public void Step(float deltaSeconds)
    {
        var fastest = 0f;
        foreach (var ball in Balls)
            if (ball.IsOnTable) fastest = MathF.Max(fastest, ball.Velocity.Length());
        var parts = Math.Clamp((int)MathF.Ceiling(fastest * deltaSeconds / MaxStepDistance), 1, 20);
        for (var part = 0; part < parts; part++) SimulatePartOfStep(deltaSeconds / parts);
    }

    private void SimulatePartOfStep(float deltaSeconds)
    {
        foreach (var ball in Balls)
        {
            if (!ball.IsOnTable || ball.IsAtRest) continue;
            ApplyFriction(ball, deltaSeconds);
            ball.Position += ball.Velocity * deltaSeconds;
            Turn(ball, deltaSeconds);
        }
        contacts.Clear();
        for (var a = 0; a < Count; a++)
            for (var b = a + 1; b < Count; b++)
                if (Balls[a].IsOnTable
                    && Balls[b].IsOnTable
                    && !(Balls[a].IsAtRest && Balls[b].IsAtRest)
                    && GetSecondsSinceContact(Balls[a], Balls[b]) is { } since)
                    contacts.Add((-since, a, b));
        // Handle the earliest collisions first, because a ball that bounces off may miss the others.
        contacts.Sort();
        foreach (var (_, a, b) in contacts) Meet(a, b);
        for (var i = 0; i < Count; i++)
            if (Balls[i] is { IsOnTable: true, IsAtRest: false }) HandlePocketsAndCushions(i);
    }

    /// <summary>Applies the friction of the cloth, which slows a ball down and makes it roll.</summary>
    private static void ApplyFriction(RollingBall ball, float deltaSeconds)
    {
        var (velocity, spin) = (ball.Velocity, ball.Spin);
        // How fast the lowest point of the ball slides over the cloth.
        var slip = velocity + new Vector2(spin.Y, -spin.X) * Radius;
        var speed = slip.Length();
        var push = speed > 0 ? -slip * MathF.Min(Friction * deltaSeconds / speed, 1 / 3.5f) : default;
        velocity += push;
        (spin.X, spin.Y) = (spin.X - push.Y / (0.4f * Radius), spin.Y + push.X / (0.4f * Radius));
        if (speed <= Friction * deltaSeconds * 3.5f)
        {
            velocity *= MathF.Max(0, 1 - RollingLoss * deltaSeconds / MathF.Max(velocity.Length(), 1e-6f));
            (spin.X, spin.Y) = (velocity.Y / Radius, -velocity.X / Radius);
        }
        spin.Z = MathF.CopySign(MathF.Max(0, MathF.Abs(spin.Z) - TwistLoss * deltaSeconds), spin.Z);
        (ball.Velocity, ball.Spin) = (velocity, spin);
        // Stop a ball that hardly moves any more, even if it still spins in place.
        if (velocity.Length() < Rest && new Vector2(spin.X, spin.Y).Length() * Radius < Rest * 2) ball.Stop();
    }

    private static void Turn(RollingBall ball, float deltaSeconds)
    {
        var spin = ball.Spin.Length();
        if (spin > 0)
            ball.Rotation = Quaternion.Normalize(Quaternion.CreateFromAxisAngle(ball.Spin / spin, spin * deltaSeconds) * ball.Rotation);
    }

    /// <summary>
    /// Returns how many seconds ago two balls began to touch, or null if they don't touch. The result is 0 if they aren't getting closer.
    /// </summary>
    private static float? GetSecondsSinceContact(RollingBall a, RollingBall b)
    {
        var between = b.Position - a.Position;
        if (between.LengthSquared() >= 4 * Radius * Radius) return null;
        var closing = a.Velocity - b.Velocity;
        var (half, square) = (Vector2.Dot(between, closing), closing.LengthSquared());
        if (half <= 0) return 0;
        var since = (-half + MathF.Sqrt(MathF.Max(0, half * half - square * (between.LengthSquared() - 4 * Radius * Radius)))) / square;
        return Math.Clamp(since, 0, MaxStepDistance * 2 / MathF.Sqrt(square));
    }

    private void Meet(int firstBall, int secondBall)
    {
        var (a, b) = (Balls[firstBall], Balls[secondBall]);
        if (GetSecondsSinceContact(a, b) is not { } since) return;
        if (since == 0)
        {
            Separate(a, b);
            return;
        }
        // Let the balls bounce off at the positions where they first touched, because they overlap by now.
        a.Position -= a.Velocity * since;
        b.Position -= b.Velocity * since;
        var line = Vector2.Normalize(b.Position - a.Position);
        var speed = Vector2.Dot(a.Velocity - b.Velocity, line);
        var push = line * speed * (1 + BallBounce) / 2;
        a.Velocity -= push;
        b.Velocity += push;
        a.Position += a.Velocity * since;
        b.Position += b.Velocity * since;
        Separate(a, b);
        BallsCollided?.Invoke(firstBall, secondBall, speed);
    }

    private static void Separate(RollingBall a, RollingBall b)
    {
        var between = b.Position - a.Position;
        var distance = between.Length();
        if (distance >= 2 * Radius) return;
        var line = distance > 1e-5f ? between / distance : Vector2.UnitX;
        var gap = line * (2 * Radius - distance) / 2;
        a.Position -= gap;
        b.Position += gap;
    }

    /// <summary>Lets a ball fall into a pocket or bounce off a cushion.</summary>
    private void HandlePocketsAndCushions(int ballNumber)
    {
        var ball = Balls[ballNumber];
        for (var pocket = 0; pocket < Pockets.Length; pocket++)
        {
            var (place, width) = Pockets[pocket];
            if (Vector2.DistanceSquared(ball.Position, place) > width * width) continue;
            ball.IsOnTable = false;
            BallPotted?.Invoke(ballNumber, pocket);
            return;
        }
        foreach (var (from, to) in Cushions)
        {
            var away = ball.Position - GetClosestPoint(from, to, ball.Position);
            var distance = away.Length();
            if (distance is >= Radius or 0) continue;
            var normal = away / distance;
            ball.Position += normal * (Radius - distance);
            var speed = -Vector2.Dot(ball.Velocity, normal);
            if (speed <= 0) continue;
            Rebound(ball, normal, speed);
            CushionHit?.Invoke(ballNumber, speed);
        }
    }

    private static void Rebound(RollingBall ball, Vector2 cushionNormal, float impactSpeed)
    {
        ball.Velocity += cushionNormal * impactSpeed * (1 + CushionBounce);
        // Friction with the cushion changes the direction and the spin of the ball.
        var along = new Vector2(-cushionNormal.Y, cushionNormal.X);
        var slip = Vector2.Dot(ball.Velocity, along) - ball.Spin.Z * Radius;
        var most = CushionGrip * impactSpeed * (1 + CushionBounce);
        var grip = Math.Clamp(-slip / 3.5f, -most, most);
        ball.Velocity += along * grip;
        ball.Spin -= new Vector3(0, 0, grip / (0.4f * Radius));
    }

    private static Vector2 GetClosestPoint(Vector2 lineStart, Vector2 lineEnd, Vector2 point)
    {
        var way = lineEnd - lineStart;
        return lineStart + way * Math.Clamp(Vector2.Dot(point - lineStart, way) / way.LengthSquared(), 0, 1);
    }
}
