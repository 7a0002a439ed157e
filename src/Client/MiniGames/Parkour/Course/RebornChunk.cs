namespace Client;

/// <summary>A place to catch one's breath; how long players take here is nobody's business.</summary>
public sealed class RebornChunk : LChunkBase;
