/*
 * Tells portrait from landscape windows, with None for "not announced yet".
 */
namespace Mellowfig.Scripts.System.Orientation;

public enum ScreenOrientation
{
    None = 0,
    Portrait = 1,
    LandscapeLeft = 3,
}
