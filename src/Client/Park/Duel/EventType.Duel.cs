namespace Client;

/// <summary>Event names for duels.</summary>
public static partial class EventType
{
    public const string DuelInvite = "duel_invite";
    public const string DuelStart = "duel_start";
}
