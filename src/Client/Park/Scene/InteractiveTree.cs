namespace Client;

/// <summary>An apple tree that players shake.</summary>
public sealed class InteractiveTree : Component
{
    public Collider? treeCollider;

    [NotASetting]
    public int treeID;

    public void UpdateData() { }

    public void ShowInteractiveAnim() => Get<Animator>()?.SetTrigger("interactive");
}
