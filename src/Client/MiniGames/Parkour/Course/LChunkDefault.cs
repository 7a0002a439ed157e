namespace Client;

/// <summary>A section of a parkour course without special features.</summary>
public sealed class LChunkDefault : LChunkBase;
