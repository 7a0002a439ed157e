using Quaternion = System.Numerics.Quaternion;

namespace Client.Tests.Foundation;

public sealed class RemoteMotionTests
{
    private const float Frame = 1 / 60f;
    private const int Interval = 6;

    private readonly RemoteMotion pursuit = new();
    private Vector3 seen;

    /// <summary>
    /// The player faces the wall while sliding along it. Other clients must not predict that the player walks into the wall.
    /// </summary>
    [Theory]
    [InlineData(30)]
    [InlineData(60)]
    public void Who_slides_along_a_wall_is_seen_beside_it(float yaw)
    {
        pursuit.Begin(default);
        var pace = 4 * MathF.Sin(yaw * MathF.PI / 180);
        for (var frame = 0; frame < 120; frame++)
        {
            if (frame % Interval == 0) pursuit.Hear(new Vector3(pace * frame * Frame, 0, 0), yaw, speed: 4, rise: 0);
            seen = pursuit.Move(seen, Frame);
            if (frame > 60) Assert.InRange(seen.Z, -0.1f, 0.1f);
        }
    }

    [Fact]
    public void Who_was_fast_once_does_not_dart_later()
    {
        pursuit.Begin(default);
        pursuit.Hear(default, Quaternion.Identity, new Vector3(0, 0, 12));
        pursuit.Hear(default, Quaternion.Identity, new Vector3(0, 0, 4));
        pursuit.Hear(new Vector3(2, 0, 0), Quaternion.Identity, new Vector3(4, 0, 0));
        Assert.InRange(pursuit.Move(default, Frame).Length() / Frame, 4, 8.1f);
    }
}
