namespace Client;

/// <summary>The icon of a billiard ball that a team still has to pot.</summary>
public sealed class BallUIController : Component
{
    /// <summary>Hides the icon of a potted ball. The other icons move up to close the gap.</summary>
    public void moveOthersAfterPot() => Object.IsActive = false;
}
