/*
 * Passes a pick-up to EliminateDataManager, with the animation as its callback, and does nothing
 * outside the puzzle scene.
 */
namespace Client;

public abstract partial class Player
{
    public void PickUp()
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.EliminateScene) EliminateDataManager.Instance.PickUp(ShowPickUpAction);
    }
}
