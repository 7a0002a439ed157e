namespace Client;

/// <summary>Which rides of a kind have changed, and on which of these the player is.</summary>
internal readonly record struct RideChanges(ICollection<int> Ids, int? Own);
