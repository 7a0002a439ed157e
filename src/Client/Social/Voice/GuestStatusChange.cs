namespace Client;

/// <summary>The latest decision to join or leave a voice channel, and its time in seconds of real time.</summary>
internal readonly record struct GuestStatusChange(double time, GuestVoiceStatus newStatus);
