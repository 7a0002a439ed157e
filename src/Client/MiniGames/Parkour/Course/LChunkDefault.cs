namespace Client;

/// <summary>An ordinary part of a course.</summary>
public sealed class LChunkDefault : LChunkBase;
