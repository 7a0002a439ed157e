namespace Client;

/// <summary>Stands on what hides a game, as long as it is the player's turn there.</summary>
public sealed class OwnTurnSign : Component
{
    public SceneObject sign;

    protected override void OnFrame() =>
        sign.IsActive = !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { AwaitsPlayer: true };
}
