namespace Engine;

/// <summary>Shows what is below its object only within its rectangle.</summary>
public sealed class Mask : Component
{
    public float Radius { get; set; }
}
