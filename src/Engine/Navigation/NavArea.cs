namespace Engine;

/// <summary>Names the ground that the colliders on its object and below it make, such as "SeaLevel".</summary>
public sealed class NavArea : Component
{
    public string Area { get; set; } = "";

    /// <summary>The area's place in the order of areas, 0 to 31; ground without an area has 0.</summary>
    public int Index { get; set; }

    /// <summary>These colliders are neither ground nor in the way, such as a barrier that will open.</summary>
    public bool IsIgnored { get; set; }
}
