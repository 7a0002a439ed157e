namespace Engine;

public enum ParameterKind
{
    /// <summary>A flag that is reset when a transition uses it.</summary>
    Trigger,

    Bool,

    Float,
}
