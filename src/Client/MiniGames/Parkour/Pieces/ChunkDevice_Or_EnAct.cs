using DefProto;

namespace Client;

/// <summary>An object that is visible only while at least one of its switches is on.</summary>
public sealed class ChunkDevice_Or_EnAct : ChunkDevice
{
    public override void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        MarkSwitchPressed(obj);
        Object.IsActive = true;
    }

    public override void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (MarkSwitchReleased(obj)) Object.IsActive = false;
    }
}
