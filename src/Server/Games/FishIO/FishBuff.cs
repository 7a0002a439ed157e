namespace Server;

/// <summary>Types of temporary effects that a fish can have.</summary>
internal static class FishBuff
{
    public const int SpeedUp = 1;
    public const int Shield = 2;
    public const int Upgrade = 3;
}
