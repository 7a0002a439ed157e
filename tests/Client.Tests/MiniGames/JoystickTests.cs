using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.MiniGames;

public sealed class JoystickTests
{
    [Fact]
    public void It_comes_to_the_finger_and_tells_where_it_points()
    {
        using var client = new TestClient();
        client.Write("Assets/stick.prefab", """
            <image at="left" size="600 600">
              <SubGameVirtualJoystick containerRect="#image" joystickRect="#base" handleRect="#knob"
                  hideWhenRelease="true" enableWASD="true" magnitudeMultiplier="2"/>
              <rect name="base" at="left" pivot="0.5 0.5" offset="200 0" size="200 200"><rect name="knob" size="50 50"/></rect>
            </image>
            """);
        var stick = client.World.Assets.Find<Template>("Assets/stick.prefab")!.Make(UIRoot.Instance.m_Level).Get<SubGameVirtualJoystick>()!;
        var told = new List<Vector2>();
        var doubles = 0;
        stick.joystickOutputEvent += told.Add;
        stick.doubleClickEvent.Add(() => doubles++);
        client.Run();
        Assert.False(stick.joystickRect.Object.IsActive);

        var finger = stick.containerRect.ToSurface(new Vector2(300, 0)) - new Vector2(0, 100);
        Point(finger);
        Assert.Equal(Vector2.Zero, Round(told[^1]));
        Assert.True(stick.joystickRect.Object.IsActive);
        var place = stick.joystickRect.ToSurface(default);
        Assert.Equal(finger, place);
        Point(finger + new Vector2(100, 0));
        Assert.Equal(new Vector2(2.5f, 0), Round(told[^1]));
        Assert.Equal(50, stick.handleRect!.Offset.X);
        client.World.Input.Frame.LeftButton = false;
        client.Run(0.05);
        Assert.Equal(Vector2.Zero, told[^1]);
        Assert.False(stick.joystickRect.Object.IsActive);
        Point(finger);
        Assert.Equal(1, doubles);
        // The joystick is switched off while the player is holding it, and switched on again for the next round.
        stick.Object.IsActive = false;
        client.World.Input.Frame.LeftButton = false;
        client.Run(0.05);
        stick.Object.IsActive = true;

        client.World.Input.Frame.Keys.Add(Key.W);
        client.Run();
        Assert.Equal(new Vector2(0, 2), Round(told[^1]));
        client.World.Input.Frame.Keys.Clear();
        client.Run();
        Assert.Equal(Vector2.Zero, told[^1]);

        void Point(Vector2 place)
        {
            client.World.Input.Frame.Pointer = place;
            client.World.Input.Frame.LeftButton = true;
            client.Run();
        }
    }

    private static Vector2 Round(Vector2 value) => new(MathF.Round(value.X, 2), MathF.Round(value.Y, 2));
}
