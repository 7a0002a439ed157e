namespace Client;

public sealed partial class GameManager
{
    /// <summary>Walks up to the tree; who stands before it reads the wishes.</summary>
    [Tap(Global.TAG_WishingTree)]
    private void OnClickWishingTree(SceneObject tree)
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.WishingTreeCanReachCollider is { } collider) selfPlayer?.GoToTarget(collider, null);
    }
}
