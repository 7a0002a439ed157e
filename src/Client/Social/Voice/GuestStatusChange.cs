namespace Client;

/// <summary>Whether the player should join or leave a voice channel, because of who is nearby, and since when this has been so.</summary>
internal readonly record struct GuestStatusChange(double time, GuestVoiceStatus newStatus);
