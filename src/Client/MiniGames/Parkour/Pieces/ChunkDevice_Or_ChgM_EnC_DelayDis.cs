using DefProto;

namespace Client;

/// <summary>A platform that is solid while at least one of its switches is on, and for a few seconds afterwards.</summary>
public sealed class ChunkDevice_Or_ChgM_EnC_DelayDis : ChunkDevice
{
    public float delayTime;

    private double? lastTime;

    public override void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        MarkSwitchPressed(obj);
        SetSolid(true);
        lastTime = null;
    }

    public override void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (MarkSwitchReleased(obj)) lastTime = World.Time.RealNow;
    }

    protected override void OnFrame()
    {
        if (lastTime is not { } since || World.Time.RealNow - since <= delayTime) return;
        SetSolid(false);
        lastTime = null;
    }
}
