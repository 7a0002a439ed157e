namespace Engine;

/// <summary>
/// Marks a public member of a component that isn't a setting. Templates can't set it, and copies of the component don't take it over.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotASettingAttribute : Attribute;
