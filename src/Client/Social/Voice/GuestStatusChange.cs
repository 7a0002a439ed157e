namespace Client;

/// <summary>Since when the looks around want the same: nothing, to join a talk, or to leave it.</summary>
internal readonly record struct GuestStatusChange(double time, GuestVoiceStatus newStatus);
