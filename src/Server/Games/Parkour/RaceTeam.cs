namespace Server;

/// <summary>A team of runners who share a track in a parkour race.</summary>
internal sealed class RaceTeam(long id, int track, IEnumerable<Player> players)
{
    private const float MaxSpeed = 8;

    public long Id => id;

    /// <summary>Number of the team's track, 1 or 2.</summary>
    public int Track => track;

    public IReadOnlyList<Runner> Runners { get; } = [.. players.Select((player, index) => new Runner(player, isBlue: index % 2 == 1))];

    public bool HasFinished { get; set; }

    /// <summary>
    /// How far the team has come along the course, in units. It never grows faster than players can run, so that clients can't fake an
    /// early finish.
    /// </summary>
    public float Progress { get; private set; }

    /// <summary>Whether all runners of the team have reached the finish, apart from those who are away.</summary>
    public bool HaveAllArrived => Runners.Any(runner => runner.HasArrived) && Runners.All(runner => runner.HasArrived || runner.IsAway);

    public void PrepareForRace()
    {
        (HasFinished, Progress) = (false, 0);
        foreach (var runner in Runners) runner.PrepareForRace();
    }

    public void UpdateProgress(float deltaSeconds)
    {
        var maxProgress = Progress + MaxSpeed * deltaSeconds;
        foreach (var runner in Runners)
            if (!runner.IsAway) Progress = MathF.Max(Progress, MathF.Min(runner.Position.Z, maxProgress));
    }
}
