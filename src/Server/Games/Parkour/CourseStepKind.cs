namespace Server;

/// <summary>How one gets on.</summary>
public enum CourseStepKind
{
    Run,
    Jump,

    /// <summary>Holds a switch for the mate, who may take the short way then.</summary>
    Help,

    /// <summary>Holds one of two switches until the mate has come through the wall.</summary>
    Gate,
}
