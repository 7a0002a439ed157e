using DefProto;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>A wall on a parkour course. As soon as one client opens it, all others do the same.</summary>
public sealed class ChunkWall : NetChunkObject
{
    public void OpenWallForOthers() =>
        SendToAllPlayers(DataType.EpropAnimSync, new PropAnim { Uid = DataManager.Instance.uid, MachineId = ExId });

    protected override bool NetPropAnimSync(PropAnim propAnim)
    {
        if (propAnim.MachineId != ExId) return false;
        if (propAnim.Uid != DataManager.Instance.uid) (chunk as L1Chunk1)?.Open();
        return true;
    }
}
