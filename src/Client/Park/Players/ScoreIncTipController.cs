namespace Client;

/// <summary>A star that rises over somebody who has won a point.</summary>
public sealed class ScoreIncTipController : Component
{
    public void Show(Vector3 position) => UIUtils.PutAt(Object, position);

    /// <summary>The animation calls this at its end.</summary>
    public void OnFlyOver() => Object.Destroy();
}
