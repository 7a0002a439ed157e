namespace Engine;

/// <summary>Replaces a component when only the collision shapes of a scene are loaded. It keeps the component's settings as text.</summary>
public sealed class OmittedComponent : Component
{
    /// <summary>The class name of the component that was left out.</summary>
    public string Kind { get; internal set; } = "";

    public Dictionary<string, string> SettingTexts { get; } = new(StringComparer.OrdinalIgnoreCase);
}
