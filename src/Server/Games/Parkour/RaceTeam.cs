namespace Server;

/// <summary>Mates on one track.</summary>
internal sealed class RaceTeam(long id, int track, IEnumerable<Player> players)
{
    public long Id => id;

    /// <summary>1 or 2.</summary>
    public int Track => track;

    public IReadOnlyList<Runner> Runners { get; } = [.. players.Select((player, index) => new Runner(player, isBlue: index % 2 == 1))];

    public bool HasFinished { get; set; }

    /// <summary>Everybody who still runs has arrived.</summary>
    public bool IsComplete => Runners.Any(runner => runner.HasArrived) && Runners.All(runner => runner.HasArrived || runner.IsAway);
}
