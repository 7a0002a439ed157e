namespace Client;

/// <summary>A resting place on a parkour course. The time that players spend there isn't reported.</summary>
public sealed class RebornChunk : LChunkBase;
