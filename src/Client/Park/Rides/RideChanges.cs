namespace Client;

/// <summary>The IDs of the rides that a server update has changed, and the ID of the one that the player is on, if any.</summary>
internal readonly record struct RideChanges(ICollection<int> ChangedIds, int? OwnRideId);
