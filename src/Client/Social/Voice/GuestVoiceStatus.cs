namespace Client;

/// <summary>Whether the player is in a voice channel, or is just joining or leaving one.</summary>
public enum GuestVoiceStatus
{
    NONE = 0,
    JOINING = 1,
    JOINED = 2,
    EXITING = 3,
    EXITED = 4,
}
