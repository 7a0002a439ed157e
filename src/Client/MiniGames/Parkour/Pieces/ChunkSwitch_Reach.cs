namespace Client;

/// <summary>A switch that looks the same on and off.</summary>
public sealed class ChunkSwitch_Reach : ChunkSwitch;
