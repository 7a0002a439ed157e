using DefProto;

namespace Client;

/// <summary>Carries players for a while whenever somebody steps on a piece that it is tied to.</summary>
public sealed class ChunkDevice_Delay_ChgM_EnC : ChunkDevice
{
    public float delayTime;

    private double? lastTime;

    public override void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData)
    {
        SetActiveState(true);
        lastTime = World.Time.RealNow;
    }

    protected override void OnFrame()
    {
        if (lastTime is not { } since || World.Time.RealNow - since <= delayTime) return;
        SetActiveState(false);
        lastTime = null;
    }
}
