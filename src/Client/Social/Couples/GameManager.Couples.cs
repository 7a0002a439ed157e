/*
 * Passes a tap on the wishing tree and three kinds of scene event on to the code that handles
 * them: the tap makes the player walk, lucky bags go to BlindBoxDataManager, and new couples and
 * wishes go to the park's controller.
 */
using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>Makes the player walk to the wishing tree. The window with the wishes opens when they arrive.</summary>
    [Tap(Global.TAG_WishingTree)]
    private void OnClickWishingTree(SceneObject tree)
    {
        // Without a park controller or the tree's collider, the tap does nothing.
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.WishingTreeCanReachCollider is { } collider)
            selfPlayer?.GoToTarget(collider, null);
    }

    [SceneEvent(Kind.BlindBox)]
    private void OnLuckyBagSent(DefProto.Event sceneEvent) => BlindBoxDataManager.Instance.ShowBlindBox(sceneEvent);

    [SceneEvent(Kind.BecomeCouple)]
    private void OnNewCouple(DefProto.Event sceneEvent) =>
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnBecomeCoupleEvent(sceneEvent.BecomeCoupleParam);

    [SceneEvent(Kind.WishTree)]
    private void OnWishesMade(DefProto.Event sceneEvent) =>
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnFinishWishing(sceneEvent.WishTreeParam);
}
