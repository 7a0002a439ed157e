/*
 * Opens the ball-throwing window directly, as a level window.
 */
namespace Gallery;

public sealed class UIPlayBallOpSample : DogSample
{
    public void ShowWindow() => UIManager.Instance.OpenLevelWindow(UIDef.PetPlayBallOp);
}
