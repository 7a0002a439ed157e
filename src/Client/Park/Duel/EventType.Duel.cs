namespace Client;

/// <summary>What is announced about the duel.</summary>
public static partial class EventType
{
    public const string DuelInvite = "duel_invite";
    public const string DuelStart = "duel_start";
}
