using DefProto;

namespace Client;

/// <summary>Is gone while any of its switches is on.</summary>
public sealed class ChunkDevice_Or_DisAct : ChunkDevice
{
    public override void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        Hold(obj);
        Object.IsActive = false;
    }

    public override void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (Release(obj)) Object.IsActive = true;
    }
}
