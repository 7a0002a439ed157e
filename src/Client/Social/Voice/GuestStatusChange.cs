namespace Client;

/// <summary>Whether the player should join or leave a voice channel, and since when, in seconds of real time.</summary>
internal readonly record struct GuestStatusChange(double time, GuestVoiceStatus newStatus);
