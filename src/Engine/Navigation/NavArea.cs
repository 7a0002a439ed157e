namespace Engine;

/// <summary>Assigns the ground on its object and all objects below it to a named area, such as "SeaLevel".</summary>
public sealed class NavArea : Component
{
    public string Area { get; set; } = "";

    /// <summary>The area's index, from 0 to 31. Ground without an area has the index 0.</summary>
    public int Index { get; set; }

    /// <summary>Whether to ignore the colliders, for example those of a barrier that will open later.</summary>
    public bool IsIgnored { get; set; }
}
