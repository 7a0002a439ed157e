namespace Client;

/// <summary>How the player did in one part of the course. Times are seconds since the program began.</summary>
public sealed class GameChunkData
{
    public int selfDeadCount { get; set; }

    public double? enterTime { get; set; }

    public double? leaveTime { get; set; }
}
