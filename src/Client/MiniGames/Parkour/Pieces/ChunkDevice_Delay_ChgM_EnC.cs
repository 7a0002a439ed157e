using DefProto;

namespace Client;

/// <summary>A platform that becomes solid for a few seconds when a player steps on a switch.</summary>
public sealed class ChunkDevice_Delay_ChgM_EnC : ChunkDevice
{
    public float delayTime;

    private double? lastTime;

    public override void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData)
    {
        SetSolid(true);
        lastTime = World.Time.RealNow;
    }

    protected override void OnFrame()
    {
        if (lastTime is not { } since || World.Time.RealNow - since <= delayTime) return;
        SetSolid(false);
        lastTime = null;
    }
}
