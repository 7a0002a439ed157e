namespace Engine;

/// <summary>Cuts off everything below its object that extends beyond the object's rectangle.</summary>
public sealed class Mask : Component
{
    public float Radius { get; set; }
}
