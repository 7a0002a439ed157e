namespace Client;

/// <summary>A piece of a parkour course that players step on.</summary>
public class ChunkSwitch : ChunkObject;
