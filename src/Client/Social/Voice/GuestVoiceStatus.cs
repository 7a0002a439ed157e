namespace Client;

/// <summary>How the player stands to the talk of those nearby.</summary>
public enum GuestVoiceStatus
{
    NONE = 0,
    JOINING = 1,
    JOINED = 2,
    EXITING = 3,
    EXITED = 4,
}
