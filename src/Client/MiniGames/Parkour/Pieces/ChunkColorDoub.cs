namespace Client;

/// <summary>Base class for two platforms that appear and disappear alternately.</summary>
public abstract class ChunkColorDoub : ChunkSwitch
{
    public Model meshRenderer;
    public Color activateMaterial = Color.White;
    public Color inactivateMaterial = Color.White;
    public Collider boxCollider;
    public Collider boxColliderTrigger;

    /// <summary>Whether the platform appears and disappears at odd steps of the cycle instead of even ones.</summary>
    protected abstract bool IsOdd { get; }

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillIfWrongColor(player, "color");
        if (ObjectNameContains("die")) PlayerDie(player, "chunk");
    }

    public void ToggleAtStep(long step)
    {
        if (step % 2 == 1 == IsOdd) SetSolid(!boxCollider.Enabled);
    }

    protected void SetSolid(bool isSolid)
    {
        meshRenderer.Color = isSolid ? activateMaterial : inactivateMaterial;
        boxCollider.Enabled = boxColliderTrigger.Enabled = isSolid;
    }
}
