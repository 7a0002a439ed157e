using DefProto;

namespace Client;

/// <summary>An obstacle that disappears while all its switches are pressed together. It comes back some seconds later.</summary>
public sealed class ChunkDevice_DisAct_Delay_EnAct : ChunkDevice
{
    public SceneObject device;
    public float delayTime;

    private double? lTime;

    public override void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData)
    {
        Hold(obj);
        if (!PassCondition.ContainsKey(obj) || PassCondition.ContainsValue(false)) return;
        device.IsActive = false;
        lTime = null;
    }

    public override void RelateObjTriggerExit(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (!PassCondition.ContainsKey(obj)) return;
        if (!PassCondition.ContainsValue(false)) lTime = World.Time.RealNow;
        PassCondition[obj] = false;
    }

    protected override void OnFrame()
    {
        if (lTime is not { } since || World.Time.RealNow - since <= delayTime) return;
        device.IsActive = true;
        lTime = null;
    }
}
