namespace Client;

/// <summary>
/// Marks what shows a kind of ride that the server keeps the seats of. With it the kind has its place in
/// <see cref="ParkDataManager"/>.
/// </summary>
/// <param name="news">The event that brings what has changed, by the rides' ids.</param>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RidesAttribute(FacilityType kind, string news) : Attribute
{
    public FacilityType Kind => kind;

    public string News => news;

    /// <summary>Getting on counts in the guide book.</summary>
    public bool IsInGuide { get; init; }

    /// <summary>Whoever walks gets off.</summary>
    public bool EndsByWalking { get; init; }
}
