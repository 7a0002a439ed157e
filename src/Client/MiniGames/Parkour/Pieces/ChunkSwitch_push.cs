using DefProto;

namespace Client;

/// <summary>A switch that moves down while a player stands on it.</summary>
public sealed class ChunkSwitch_push : ChunkSwitch
{
    public PressPlate plate;

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOn(player, obj, machineData);
        plate.PlayPressAnimation(1);
    }

    protected override void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOff(player, obj, machineData);
        plate.PlayPressAnimation(-1);
    }
}
