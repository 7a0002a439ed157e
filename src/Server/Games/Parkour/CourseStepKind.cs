namespace Server;

/// <summary>What a resident does in one step of a parkour course.</summary>
public enum CourseStepKind
{
    Run,
    Jump,

    /// <summary>Hold a switch that opens a shortcut for the teammate.</summary>
    HoldSwitch,

    /// <summary>Hold one of the two switches that open a wall, until the teammate has passed it.</summary>
    HoldWallSwitch,
}
