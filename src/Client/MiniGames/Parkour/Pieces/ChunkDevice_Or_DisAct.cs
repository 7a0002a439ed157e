using DefProto;

namespace Client;

/// <summary>An obstacle that is hidden while at least one of its switches is on.</summary>
public sealed class ChunkDevice_Or_DisAct : ChunkDevice
{
    public override void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        MarkSwitchPressed(obj);
        Object.IsActive = false;
    }

    public override void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (MarkSwitchReleased(obj)) Object.IsActive = true;
    }
}
