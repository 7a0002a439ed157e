using DefProto;

namespace Client;

/// <summary>A tile of the field in a tank battle. A wall tile has 16 pieces, numbered row by row from the upper left.</summary>
public sealed class SubGameTankMapItem : Component
{
    public const int FullChunkState = 0xFFFF;
    public const int UpChunkState = 0x00FF;
    public const int DownChunkState = 0xFF00;
    public const int LeftChunkState = 0x3333;
    public const int RightChunkState = 0xCCCC;
    public const int LeftUpChunkState = 0x0033;
    public const int RightUpChunkState = 0x00CC;
    public const int LeftDownChunkState = 0x3300;
    public const int RightDownChunkState = 0xCC00;

    public SceneObject[]? Chunks;
    public bool HasChunks;

    private int _chunkState;

    [NotASetting]
    public TankBattle.Types.MapItem? ItemData { get; private set; }

    public void SetData(TankBattle.Types.MapItem itemInfo)
    {
        ItemData = itemInfo;
        _chunkState = itemInfo.ChunkState;
        UpdateChunks();
    }

    public void UpdateChunks()
    {
        if (!HasChunks || Chunks is null) return;
        foreach (var (index, chunk) in Chunks.Index()) chunk.IsActive = (_chunkState & 1 << index) != 0;
    }
}
