/*
 * Compares the window's shape with the last announced one on each frame, and dispatches an event
 * when they differ. Entering a game resets the remembered value to None, which Current never
 * returns, so the next frame announces the orientation even if the window is unchanged.
 */
namespace Mellowfig.Scripts.System.Orientation;

/// <summary>Announces the window's orientation, portrait or landscape, when it changes and when a new board is created.</summary>
public sealed class OrientationListener : Component
{
    private ScreenOrientation previousOrientation;

    /// <summary>
    /// A square window counts as landscape, because the width must be strictly smaller than the
    /// height.
    /// </summary>
    internal static ScreenOrientation Current =>
        World.Current.Surface.Size is var size && size.X < size.Y ? ScreenOrientation.Portrait : ScreenOrientation.LandscapeLeft;

    protected override void OnStart() =>
        EventDispatcher.Instance.AddListener(EventType.SubGameEliminateLevelManagerEnterGame, AnnounceOrientationAgain);

    protected override void OnFrame()
    {
        if (Current == previousOrientation) return;
        previousOrientation = Current;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateOrientationChanged, previousOrientation);
    }

    private void AnnounceOrientationAgain() => previousOrientation = ScreenOrientation.None;
}
