namespace Client;

/// <summary>An apple tree that players can shake.</summary>
public sealed class InteractiveTree : Component
{
    private const int MaxApples = 3;

    public SceneObject[] apples = [];
    public Collider? treeCollider;

    [NotASetting]
    public int treeID;

    /// <summary>Shows as many apples as are left on the tree.</summary>
    public void UpdateData()
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneMainController>() is not { } woods) return;
        var count = woods.GetTreeData(treeID)?.AppleNum ?? MaxApples;
        for (var i = 0; i < apples.Length; i++) apples[i].IsActive = i < count;
    }

    public void ShowInteractiveAnim() => Get<Animator>()?.SetTrigger("interactive");
}
