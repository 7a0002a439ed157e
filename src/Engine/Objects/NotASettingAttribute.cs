namespace Engine;

/// <summary>
/// Marks a public member of a component that isn't a setting. Templates can't set it, and it isn't copied with the component.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotASettingAttribute : Attribute;
