namespace Server;

/// <summary>Mates on one track.</summary>
internal sealed class RaceTeam(long id, int track, IEnumerable<Player> players)
{
    private const float Fastest = 8;

    public long Id => id;

    /// <summary>1 or 2.</summary>
    public int Track => track;

    public IReadOnlyList<Runner> Runners { get; } = [.. players.Select((player, index) => new Runner(player, isBlue: index % 2 == 1))];

    public bool HasFinished { get; set; }

    /// <summary>
    /// How far along the course one of them has been seen: there the other may go on after a fall. Nobody gets on faster than they can run.
    /// </summary>
    public float Seen { get; private set; }

    /// <summary>Everybody who still runs has arrived.</summary>
    public bool IsComplete => Runners.Any(runner => runner.HasArrived) && Runners.All(runner => runner.HasArrived || runner.IsAway);

    public void Start()
    {
        (HasFinished, Seen) = (false, 0);
        foreach (var runner in Runners) runner.Start();
    }

    public void Follow(float time)
    {
        var most = Seen + Fastest * time;
        foreach (var runner in Runners)
            if (!runner.IsAway) Seen = MathF.Max(Seen, MathF.Min(runner.Position.Z, most));
    }
}
