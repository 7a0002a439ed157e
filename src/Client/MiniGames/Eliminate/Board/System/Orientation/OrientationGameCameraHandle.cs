using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.System.Orientation;

/// <summary>Positions the camera so that the match-three board fits into a window of any shape.</summary>
public sealed class OrientationGameCameraHandle : Component
{
    private const float SmallestField = 9;
    private const float RaisedField = 9.1f;
    private const float Smallest = 3;

    public Camera mainCamera;

    /// <summary>How far the board is moved to make room for the panels around it, in world units.</summary>
    public Vector2 offsetFieldPosition;

    /// <summary>Height of the panels above and below the board in portrait windows, in world units.</summary>
    public float panelHeight = 3;

    /// <summary>Width of the panels on both sides of the board in landscape windows, in world units.</summary>
    public float panelWidth = 3.85f;

    private Vector2 shownSize;

    /// <summary>Returns half the height of the area that the camera must show, in world units.</summary>
    public float GetCameraParameters()
    {
        var size = LevelManager.Instance?.field?.GetFieldRect() ?? default;
        var (width, height) = (EnforceMinSize(size.X), EnforceMinSize(size.Y));
        var shape = World.Surface.Size.Y / World.Surface.Size.X;
        return OrientationListener.Current == ScreenOrientation.Portrait
            ? Max(width * shape * 0.5f + 1.5f, (height + 2 * panelHeight) * 0.5f + 1.5f)
            : Max(MathF.Max(width * shape * 0.5f + 2, (width + 2 * panelWidth) * shape * 0.5f), height * 0.5f + 0.5f);

        static float EnforceMinSize(float side) => side < SmallestField ? RaisedField : side;
        static float Max(float a, float b) => MathF.Max(Smallest, MathF.Max(a, b));
    }

    /// <summary>Returns the camera's position relative to the centre of the board.</summary>
    public Vector2 GetCenterOffset() => -offsetFieldPosition;

    protected override void OnFrame()
    {
        if (shownSize == World.Surface.Size) return;
        shownSize = World.Surface.Size;
        LevelManager.Instance?.SetCameraPosition();
    }
}
