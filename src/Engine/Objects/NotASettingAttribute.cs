namespace Engine;

/// <summary>Marks a public member of a component that holds running state: neither templates nor copies touch it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotASettingAttribute : Attribute;
