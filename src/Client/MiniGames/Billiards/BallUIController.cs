namespace Client;

/// <summary>The icon of a billiard ball that a team still has to pot.</summary>
public sealed class BallUIController : Component
{
    /// <summary>Hides the icon of a potted ball, so that the other icons close the gap.</summary>
    public void moveOthersAfterPot() => Object.IsActive = false;
}
