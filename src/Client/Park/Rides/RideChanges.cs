namespace Client;

/// <summary>The rides that a server update has changed, and which of them the player is on, if any.</summary>
internal readonly record struct RideChanges(ICollection<int> ChangedIds, int? OwnRideId);
