/*
 * Checks an on-screen joystick by building it from an inline prefab in a test client and feeding
 * it pointer and key states. Its events fill a list of directions and a count of double clicks,
 * and the assertions read the newest entry after the client has run. The steps build on each
 * other, from press, drag and release to a second press, hiding and the keyboard.
 */
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.MiniGames;

public sealed class JoystickTests
{
    [Fact]
    public void Joystick_appears_under_the_finger_and_reports_its_direction()
    {
        using var client = new TestClient();
        client.AddFile("Assets/stick.prefab", """
            <image at="left" size="600 600">
              <SubGameVirtualJoystick containerRect="#image" joystickRect="#base" handleRect="#knob"
                  hideWhenRelease="true" enableWASD="true" magnitudeMultiplier="2"/>
              <rect name="base" at="left" pivot="0.5 0.5" offset="200 0" size="200 200"><rect name="knob" size="50 50"/></rect>
            </image>
            """);
        var stick = client.World.Assets.Find<Template>("Assets/stick.prefab")!.CreateObject(UIRoot.Instance.m_Level)
            .Get<SubGameVirtualJoystick>()!;
        var directions = new List<Vector2>();
        var doubleClicks = 0;
        stick.joystickOutputEvent += directions.Add;
        stick.doubleClickEvent.Add(() => doubleClicks++);
        client.Run();
        Assert.False(stick.joystickRect.Object.IsActive);

        var finger = stick.containerRect.ToSurface(new Vector2(300, 0)) - new Vector2(0, 100);
        HoldMouseAt(finger);
        Assert.Equal(Vector2.Zero, RoundToHundredths(directions[^1]));
        Assert.True(stick.joystickRect.Object.IsActive);
        var position = stick.joystickRect.ToSurface(default);
        Assert.Equal(finger, position);
        HoldMouseAt(finger + new Vector2(100, 0));
        Assert.Equal(new Vector2(2.5f, 0), RoundToHundredths(directions[^1]));
        // The knob's offset is 50 although the finger has moved by 100.
        Assert.Equal(50, stick.handleRect!.Offset.X);
        client.World.Input.Frame.IsLeftButtonDown = false;
        client.Run(0.05);
        Assert.Equal(Vector2.Zero, directions[^1]);
        Assert.False(stick.joystickRect.Object.IsActive);
        // This press follows 0.05 seconds after the release, at the place of the first press, so
        // it counts as a double click.
        HoldMouseAt(finger);
        Assert.Equal(1, doubleClicks);
        // The joystick must still work after being hidden in the middle of a drag.
        stick.Object.IsActive = false;
        client.World.Input.Frame.IsLeftButtonDown = false;
        client.Run(0.05);
        stick.Object.IsActive = true;

        client.World.Input.Frame.HeldKeys.Add(Key.W);
        client.Run();
        // W points up with length 1, and the prefab's magnitudeMultiplier of 2 makes that (0, 2).
        Assert.Equal(new Vector2(0, 2), RoundToHundredths(directions[^1]));
        client.World.Input.Frame.HeldKeys.Clear();
        client.Run();
        Assert.Equal(Vector2.Zero, directions[^1]);

        void HoldMouseAt(Vector2 position)
        {
            // Leaves the button down, so a second call with another position is a drag, and the
            // caller has to release it.
            client.World.Input.Frame.PointerPosition = position;
            client.World.Input.Frame.IsLeftButtonDown = true;
            client.Run();
        }
    }

    private static Vector2 RoundToHundredths(Vector2 value) => new(MathF.Round(value.X, 2), MathF.Round(value.Y, 2));
}
