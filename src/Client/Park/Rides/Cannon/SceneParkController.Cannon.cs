/*
 * Opens the cannon's waiting window and hands it the cannon.
 */
namespace Client;

public sealed partial class SceneParkController
{
    public void TryPlayCannon(ParkCannon cannon) => UIManager.Instance.OpenPopWindow(UIDef.UICannonWait, args: cannon);
}
