namespace Client;

/// <summary>What one look around wanted: nothing, to join a talk, or to leave it.</summary>
internal readonly record struct GuestStatusChange(double time, GuestVoiceStatus newStatus);
