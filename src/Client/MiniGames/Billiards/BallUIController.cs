namespace Client;

/// <summary>A ball's icon in the bar.</summary>
public sealed class BallUIController : Component
{
    /// <summary>The icon has gone: the others close up.</summary>
    public void moveOthersAfterPot() => Object.IsActive = false;
}
