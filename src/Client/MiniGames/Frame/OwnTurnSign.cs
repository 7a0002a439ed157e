namespace Client;

/// <summary>Tells the player that it's their turn while a window hides the mini-game.</summary>
public sealed class OwnTurnSign : Component
{
    public SceneObject sign;

    protected override void OnFrame() =>
        sign.IsActive = !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { AwaitsPlayer: true };
}
