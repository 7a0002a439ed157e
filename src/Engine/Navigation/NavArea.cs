namespace Engine;

/// <summary>Names the ground on the colliders of its object and everything below it, such as "SeaLevel".</summary>
public sealed class NavArea : Component
{
    public string Area { get; set; } = "";

    /// <summary>The area's index, from 0 to 31. Ground without an area has the index 0.</summary>
    public int Index { get; set; }

    /// <summary>Whether to ignore these colliders, such as a barrier that will open. They are neither ground nor obstacles.</summary>
    public bool IsIgnored { get; set; }
}
