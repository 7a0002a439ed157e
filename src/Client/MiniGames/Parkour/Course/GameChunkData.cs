namespace Client;

/// <summary>The player's times and deaths in one section of a parkour course. Times are in seconds since the program started.</summary>
public sealed class GameChunkData
{
    public int selfDeadCount { get; set; }

    public double? enterTime { get; set; }

    public double? leaveTime { get; set; }
}
