namespace Client;

/// <summary>A star that rises above a player who has won a point.</summary>
public sealed class ScoreIncTipController : Component
{
    public void Show(Vector3 position) => UIUtils.MoveToUiPosition(Object, position);

    /// <summary>Removes the star. The animation calls this when it ends.</summary>
    public void OnFlyOver() => Object.Destroy();
}
