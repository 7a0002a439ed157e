namespace Client;

/// <summary>A switch that always looks the same, whether it is on or off.</summary>
public sealed class ChunkSwitch_Reach : ChunkSwitch;
