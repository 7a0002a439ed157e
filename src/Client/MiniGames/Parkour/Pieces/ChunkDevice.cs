namespace Client;

/// <summary>A piece of a parkour course that is controlled by switches, such as a platform that appears or a wall that opens.</summary>
public class ChunkDevice : ChunkObject
{
    public Model? meshRenderer;
    public Color activateMaterial = Color.White;
    public Color inactivateMaterial = Color.White;

    /// <summary>The solid part that players can stand on or run into.</summary>
    public Collider? boxCollider;

    /// <summary>The switches that control this device, and whether each of them is pressed.</summary>
    protected Dictionary<ChunkObject, bool> PressedSwitches => field ??= relateChunkObjects.ToDictionary(piece => piece, _ => false);

    protected void SetSolid(bool isSolid)
    {
        meshRenderer?.Color = isSolid ? activateMaterial : inactivateMaterial;
        boxCollider?.Enabled = isSolid;
        EnableEnterBoxCollider(isSolid);
    }

    protected void MarkSwitchPressed(ChunkObject pressedSwitch)
    {
        if (PressedSwitches.ContainsKey(pressedSwitch)) PressedSwitches[pressedSwitch] = true;
    }

    /// <summary>Marks a switch as released. Returns whether all switches of the device are now released.</summary>
    protected bool MarkSwitchReleased(ChunkObject releasedSwitch)
    {
        if (!PressedSwitches.ContainsKey(releasedSwitch)) return false;
        PressedSwitches[releasedSwitch] = false;
        return !PressedSwitches.ContainsValue(true);
    }
}
