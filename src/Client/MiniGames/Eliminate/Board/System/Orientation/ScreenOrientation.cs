namespace Mellowfig.Scripts.System.Orientation;

/// <summary>How the window lies.</summary>
public enum ScreenOrientation
{
    None = 0,
    Portrait = 1,
    LandscapeLeft = 3,
}
