namespace Client;

/// <summary>A piece of a parkour course that is controlled by switches, such as a platform that appears or a wall that opens.</summary>
public class ChunkDevice : ChunkObject
{
    public Model? meshRenderer;
    public Color activateMaterial = Color.White;
    public Color inactivateMaterial = Color.White;

    /// <summary>The solid part that players can stand on or run into.</summary>
    public Collider? boxCollider;

    /// <summary>
    /// The switches that control this device, and whether each is pressed. A hidden device needs this list before its start method has run.
    /// </summary>
    protected Dictionary<ChunkObject, bool> PressedSwitches => field ??= relateChunkObjects.ToDictionary(piece => piece, _ => false);

    protected void SetActiveState(bool active)
    {
        meshRenderer?.Color = active ? activateMaterial : inactivateMaterial;
        boxCollider?.Enabled = active;
        EnableEnterBoxCollider(active);
    }

    protected void PressSwitch(ChunkObject piece)
    {
        if (PressedSwitches.ContainsKey(piece)) PressedSwitches[piece] = true;
    }

    /// <returns>True if no switch of the device is pressed any more.</returns>
    protected bool ReleaseSwitch(ChunkObject piece)
    {
        if (!PressedSwitches.ContainsKey(piece)) return false;
        PressedSwitches[piece] = false;
        return !PressedSwitches.ContainsValue(true);
    }
}
