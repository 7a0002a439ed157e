namespace Engine;

public enum ParameterKind
{
    /// <summary>Set until a transition uses it, or it is reset.</summary>
    Trigger,

    Bool,

    Float,
}
