namespace Engine;

/// <summary>Fades its object with all below it.</summary>
public sealed class AlphaGroup : Component
{
    public float Alpha { get; set; } = 1;

    /// <summary>Lets the pointer reach what is in the group.</summary>
    public bool TakesPointer { get; set; } = true;
}
