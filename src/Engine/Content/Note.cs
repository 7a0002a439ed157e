namespace Engine;

/// <summary>
/// What a template says of a component that isn't made here, in its own words: a reader who only wants the outline of a scene finds
/// out from it what stands there.
/// </summary>
public sealed class Note : Component
{
    /// <summary>The component's name.</summary>
    public string Kind { get; internal set; } = "";

    public Dictionary<string, string> Texts { get; } = new(StringComparer.OrdinalIgnoreCase);
}
