using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.System.Orientation;

/// <summary>Fits the board into the picture, whatever the window's shape.</summary>
public sealed class OrientationGameCameraHandle : Component
{
    private const float SmallestField = 9;
    private const float RaisedField = 9.1f;
    private const float Smallest = 3;

    public Camera mainCamera;

    /// <summary>Moves the board's place on the screen, to make room for what stands around it.</summary>
    public Vector2 offsetFieldPosition;

    /// <summary>What the window needs above and below the board when it is higher than wide, in units of the world.</summary>
    public float panelHeight = 3;

    /// <summary>What it needs at each side when it is wider than high.</summary>
    public float panelWidth = 3.85f;

    private Vector2 shownSize;

    /// <summary>Half the height that the camera sees.</summary>
    public float GetCameraParameters()
    {
        var size = LevelManager.Instance?.field?.GetFieldRect() ?? default;
        var (width, height) = (Raise(size.X), Raise(size.Y));
        var shape = World.Surface.Size.Y / World.Surface.Size.X;
        return OrientationListener.Current == ScreenOrientation.Portrait
            ? Max(width * shape * 0.5f + 1.5f, (height + 2 * panelHeight) * 0.5f + 1.5f)
            : Max(MathF.Max(width * shape * 0.5f + 2, (width + 2 * panelWidth) * shape * 0.5f), height * 0.5f + 0.5f);

        static float Raise(float side) => side < SmallestField ? RaisedField : side;
        static float Max(float a, float b) => MathF.Max(Smallest, MathF.Max(a, b));
    }

    /// <summary>Where the camera stands, seen from the board's middle.</summary>
    public Vector2 GetCenterOffset() => -offsetFieldPosition;

    protected override void OnFrame()
    {
        if (shownSize == World.Surface.Size) return;
        shownSize = World.Surface.Size;
        LevelManager.Instance?.SetCameraPosition();
    }
}
