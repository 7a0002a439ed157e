namespace Client;

/// <summary>
/// The small picture of the white ball. Clicking it opens a large one, on which the player chooses where the cue hits the ball.
/// </summary>
public sealed class CueSpinShow : Component, IPointerDown
{
    public SpinController bigCueSpin;
    public CueControllerTarnby cueController;

    public void OnPointerDown(PointerEvent pointer)
    {
        if (cueController is not { isServer: true, shotMyTurnDone: false, ballsInMovement: false, shouldShot: false }) return;
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { CanOperate: true }) bigCueSpin.Show();
    }
}
