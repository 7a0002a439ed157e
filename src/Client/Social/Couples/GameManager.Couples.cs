using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>Makes the player walk to the wishing tree. The window with the wishes opens when they arrive.</summary>
    [Tap(Global.TAG_WishingTree)]
    private void OnClickWishingTree(SceneObject tree)
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.WishingTreeCanReachCollider is { } collider)
            selfPlayer?.GoToTarget(collider, null);
    }

    [SceneEvent(Kind.BlindBox)]
    private void OnBlindBox(DefProto.Event sceneEvent) => BlindBoxDataManager.Instance.ShowBlindBox(sceneEvent);

    [SceneEvent(Kind.BecomeCouple)]
    private void OnBecomeCouple(DefProto.Event sceneEvent) =>
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnBecomeCoupleEvent(sceneEvent.BecomeCoupleParam);

    [SceneEvent(Kind.WishTree)]
    private void OnWishTree(DefProto.Event sceneEvent) =>
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnFinishWishing(sceneEvent.WishTreeParam);
}
