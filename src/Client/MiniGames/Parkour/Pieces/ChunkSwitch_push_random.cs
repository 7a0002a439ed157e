using DefProto;

namespace Client;

/// <summary>A switch that moves down while a player stands on it. Each time, it turns on a randomly chosen platform.</summary>
public sealed class ChunkSwitch_push_random : ChunkSwitch_random
{
    public PressPlate plate;

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        // Choose the platform first, because the platforms check the choice as soon as the switch turns on.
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
