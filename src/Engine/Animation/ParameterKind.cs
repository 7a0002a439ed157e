namespace Engine;

public enum ParameterKind
{
    /// <summary>Stays set until a transition uses it, or code resets it.</summary>
    Trigger,

    Bool,

    Float,
}
