using DefProto;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>
/// Opens a wall for everybody. Mates who run over its two switches without stopping may hold both at once on one screen, and one
/// after the other on the next.
/// </summary>
public sealed class ChunkWall : NetChunkObject
{
    public void Tell() => Send(DataType.EpropAnimSync, new PropAnim { Uid = DataManager.Instance.uid, MachineId = ExId });

    protected override bool NetPropAnimSync(PropAnim propAnim)
    {
        if (propAnim.MachineId != ExId) return false;
        if (propAnim.Uid != DataManager.Instance.uid) (chunk as L1Chunk1)?.Open();
        return true;
    }
}
