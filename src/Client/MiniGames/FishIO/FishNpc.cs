namespace Client;

/// <summary>A small fish that the AI controls and that doesn't belong to any player.</summary>
public sealed class FishNpc : FishAI;
