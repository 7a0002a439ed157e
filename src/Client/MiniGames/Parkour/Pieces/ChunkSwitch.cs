namespace Client;

/// <summary>A piece that players step on.</summary>
public class ChunkSwitch : ChunkObject;
