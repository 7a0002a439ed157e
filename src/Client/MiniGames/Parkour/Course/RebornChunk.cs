namespace Client;

/// <summary>A resting place on a parkour course. Usage statistics leave out the time that players spend there.</summary>
public sealed class RebornChunk : LChunkBase;
