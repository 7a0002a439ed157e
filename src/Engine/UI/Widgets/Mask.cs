namespace Engine;

/// <summary>Hides the parts of child objects that extend beyond this object's rectangle.</summary>
public sealed class Mask : Component
{
    public float Radius { get; set; }
}
