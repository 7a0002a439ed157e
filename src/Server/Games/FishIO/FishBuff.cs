namespace Server;

/// <summary>The kinds of effects that a fish can have for a time.</summary>
internal static class FishBuff
{
    public const int SpeedUp = 1;
    public const int Shield = 2;
    public const int Upgrade = 3;
}
