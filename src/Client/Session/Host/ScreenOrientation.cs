/*
 * Numbers the ways the screen can be turned, of which PlatformCompatManager.SetOrientation treats
 * 1 and 2 as portrait.
 */
namespace Client;

public enum ScreenOrientation
{
    Unknown = 0,
    Portrait = 1,
    PortraitUpsideDown = 2,
    LandscapeLeft = 3,
    LandscapeRight = 4,
    AutoRotation = 5,
}
