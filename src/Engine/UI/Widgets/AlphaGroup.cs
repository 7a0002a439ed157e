namespace Engine;

/// <summary>Sets the opacity of its object and everything below it.</summary>
public sealed class AlphaGroup : Component
{
    public float Alpha { get; set; } = 1;

    /// <summary>Whether the pointer can reach the objects in the group.</summary>
    public bool TakesPointer { get; set; } = true;
}
