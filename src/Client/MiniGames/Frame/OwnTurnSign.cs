namespace Client;

/// <summary>A sign on windows that hide a mini-game. It tells the player that it's their turn.</summary>
public sealed class OwnTurnSign : Component
{
    public SceneObject sign;

    protected override void OnFrame() =>
        sign.IsActive = !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { AwaitsPlayer: true };
}
