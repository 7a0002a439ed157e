namespace Server;

/// <summary>What a resident does in one step of a parkour course.</summary>
public enum CourseStepKind
{
    Run,
    Jump,

    /// <summary>Hold a switch that makes a platform appear for the teammate.</summary>
    HoldSwitch,

    /// <summary>Help to open a wall by holding one of its two switches.</summary>
    HoldWallSwitch,
}
