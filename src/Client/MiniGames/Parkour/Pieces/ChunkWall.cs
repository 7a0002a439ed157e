using DefProto;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>
/// Opens a wall for all players at the same time. Without this message, some would see both switches pressed together, and others one after
/// the other.
/// </summary>
public sealed class ChunkWall : NetChunkObject
{
    public void SendOpened() => Send(DataType.EpropAnimSync, new PropAnim { Uid = DataManager.Instance.uid, MachineId = ExId });

    protected override bool NetPropAnimSync(PropAnim propAnim)
    {
        if (propAnim.MachineId != ExId) return false;
        if (propAnim.Uid != DataManager.Instance.uid) (chunk as L1Chunk1)?.Open();
        return true;
    }
}
