using DefProto;

namespace Client;

/// <summary>
/// An obstacle that disappears when all its switches are pressed together. It comes back a few seconds after a switch is released.
/// </summary>
public sealed class ChunkDevice_DisAct_Delay_EnAct : ChunkDevice
{
    public SceneObject device;
    public float delayTime;

    private double? lTime;

    public override void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData)
    {
        MarkSwitchPressed(obj);
        if (!PressedSwitches.ContainsKey(obj) || PressedSwitches.ContainsValue(false)) return;
        device.IsActive = false;
        lTime = null;
    }

    public override void RelateObjTriggerExit(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (!PressedSwitches.ContainsKey(obj)) return;
        if (!PressedSwitches.ContainsValue(false)) lTime = World.Time.RealNow;
        PressedSwitches[obj] = false;
    }

    protected override void OnFrame()
    {
        if (lTime is not { } since || World.Time.RealNow - since <= delayTime) return;
        device.IsActive = true;
        lTime = null;
    }
}
