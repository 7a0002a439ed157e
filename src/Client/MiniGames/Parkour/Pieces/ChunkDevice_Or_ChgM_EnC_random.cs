using DefProto;

namespace Client;

/// <summary>One of several platforms that share a switch. The switch makes one of them solid at random.</summary>
public sealed class ChunkDevice_Or_ChgM_EnC_random : ChunkDevice
{
    public int randomIndex;

    public override void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (!IsChosenBy(obj)) return;
        MarkSwitchPressed(obj);
        SetSolid(true);
    }

    public override void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (IsChosenBy(obj) && MarkSwitchReleased(obj)) SetSolid(false);
    }

    private bool IsChosenBy(ChunkObject commonSwitch) =>
        commonSwitch is ChunkSwitch_random randomSwitch && randomSwitch.RandomInt == randomIndex;
}
