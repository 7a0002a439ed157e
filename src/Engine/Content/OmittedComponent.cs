namespace Engine;

/// <summary>
/// Takes the place of a component that is left out because only the collision shapes of a scene are needed. It keeps the component's
/// settings.
/// </summary>
public sealed class OmittedComponent : Component
{
    /// <summary>The class name of the component that was left out.</summary>
    public string Kind { get; internal set; } = "";

    public Dictionary<string, string> SettingTexts { get; } = new(StringComparer.OrdinalIgnoreCase);
}
