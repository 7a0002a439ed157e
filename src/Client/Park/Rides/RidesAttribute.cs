namespace Client;

/// <summary>Marks a class that shows a kind of ride, so that <see cref="ParkDataManager"/> keeps track of its riders.</summary>
/// <param name="updateEvent">The name of the event that announces changed states.</param>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RidesAttribute(FacilityType kind, string updateEvent) : Attribute
{
    public FacilityType Kind => kind;

    public string UpdateEvent => updateEvent;

    /// <summary>Whether <see cref="ParkDataManager"/> requests the ride's stamp for the guide book when the player gets on.</summary>
    public bool IsInGuide { get; init; }

    /// <summary>Whether riders can get off by simply walking away.</summary>
    public bool CanWalkAway { get; init; }
}
