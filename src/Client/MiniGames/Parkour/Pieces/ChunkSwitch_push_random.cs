using DefProto;

namespace Client;

/// <summary>A press switch that draws which of its devices works while it is held.</summary>
public sealed class ChunkSwitch_push_random : ChunkSwitch_random
{
    public PressPlate plate;

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        // The devices compare the number as soon as they hear of the switch.
        UpdateRandomInt(unchecked((int)(machineData?.TimeStamp ?? 0)), 0, relateChunkObjects.Length);
        base.OnSwitchOn(player, obj, machineData);
        plate.PlayPressAnimation(1);
    }

    protected override void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOff(player, obj, machineData);
        plate.PlayPressAnimation(-1);
    }
}
