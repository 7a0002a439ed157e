namespace Client;

/// <summary>A small fish that belongs to nobody.</summary>
public sealed class FishNpc : FishAI;
