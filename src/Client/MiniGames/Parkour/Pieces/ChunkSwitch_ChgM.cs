/*
 * Recolours its model from the switch-on and switch-off hooks, not from each step. With two
 * players, the second to step on and the first to step off change nothing. Linked pieces are told
 * before the colour changes.
 */
using DefProto;

namespace Client;

/// <summary>A switch that changes colour while a player is standing on it.</summary>
public sealed class ChunkSwitch_ChgM : ChunkSwitch
{
    public Model meshRenderer;
    public Engine.Color activateMaterial = Engine.Color.White;
    public Engine.Color inactivateMaterial = Engine.Color.White;

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOn(player, obj, machineData);
        meshRenderer.Color = activateMaterial;
    }

    protected override void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOff(player, obj, machineData);
        meshRenderer.Color = inactivateMaterial;
    }
}
