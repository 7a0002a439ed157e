namespace Client;

/// <summary>Marks a class that shows a kind of ride, so that <see cref="ParkDataManager"/> keeps track of its riders.</summary>
/// <param name="updateEvent">The name of the event that announces changed states.</param>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RidesAttribute(FacilityType kind, string updateEvent) : Attribute
{
    public FacilityType Kind => kind;

    public string UpdateEvent => updateEvent;

    /// <summary>Whether getting on the ride earns a stamp in the guide book.</summary>
    public bool IsInGuide { get; init; }

    /// <summary>Whether riders get off by simply walking away.</summary>
    public bool CanWalkAway { get; init; }
}
