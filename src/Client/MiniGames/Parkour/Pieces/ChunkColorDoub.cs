namespace Client;

/// <summary>Base class for two platforms that appear and disappear alternately.</summary>
public abstract class ChunkColorDoub : ChunkSwitch
{
    public Model meshRenderer;
    public Color activateMaterial = Color.White;
    public Color inactivateMaterial = Color.White;
    public Collider boxCollider;
    public Collider boxColliderTrigger;

    /// <summary>Whether the platform appears or disappears at odd steps. Otherwise, it does so at even ones.</summary>
    protected abstract bool IsOdd { get; }

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillByColor(player, "color");
        if (IsNamed("die")) PlayerDie(player, "chunk");
    }

    public void Change(long count)
    {
        if (count % 2 == 1 == IsOdd) SetState(!boxCollider.Enabled);
    }

    protected void SetState(bool isOn)
    {
        meshRenderer.Color = isOn ? activateMaterial : inactivateMaterial;
        boxCollider.Enabled = boxColliderTrigger.Enabled = isOn;
    }
}
