namespace Client;

/// <summary>A piece that switches drive: a platform that comes and goes, a wall that opens.</summary>
public class ChunkDevice : ChunkObject
{
    public Model? meshRenderer;
    public Color activateMaterial = Color.White;
    public Color inactivateMaterial = Color.White;

    /// <summary>What players stand on or run into.</summary>
    public Collider? boxCollider;

    /// <summary>Which of the tied pieces are held. A device that is hidden at first needs it before it has started.</summary>
    protected Dictionary<ChunkObject, bool> PassCondition => field ??= relateChunkObjects.ToDictionary(piece => piece, _ => false);

    protected void SetActiveState(bool active)
    {
        meshRenderer?.Color = active ? activateMaterial : inactivateMaterial;
        boxCollider?.Enabled = active;
        EnableEnterBoxCollider(active);
    }

    protected void Hold(ChunkObject piece)
    {
        if (PassCondition.ContainsKey(piece)) PassCondition[piece] = true;
    }

    /// <returns>True when nothing holds the device any more.</returns>
    protected bool Release(ChunkObject piece)
    {
        if (!PassCondition.ContainsKey(piece)) return false;
        PassCondition[piece] = false;
        return !PassCondition.ContainsValue(true);
    }
}
