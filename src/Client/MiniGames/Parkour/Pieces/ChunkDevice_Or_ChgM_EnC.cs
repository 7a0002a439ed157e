using DefProto;

namespace Client;

/// <summary>A platform that is solid while at least one of its switches is on.</summary>
public sealed class ChunkDevice_Or_ChgM_EnC : ChunkDevice
{
    public override void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        MarkSwitchPressed(obj);
        SetSolid(true);
    }

    public override void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (MarkSwitchReleased(obj)) SetSolid(false);
    }
}
