/*
 * Opens the cannon's waiting window with a newly made cannon.
 */
namespace Gallery;

public sealed class UICannonWaitSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UICannonWait, args: new SceneObject("cannon").Add<ParkCannon>());
}
