namespace Server;

/// <summary>Somebody who lives in the park: to the players a player like any other.</summary>
public sealed class Resident(Account account) : Player(account, null)
{
    /// <summary>Where they walk to; none while they stand.</summary>
    internal Vector3? Goal { get; set; }

    /// <summary>Picks where they walk to next, away from the park's paths.</summary>
    internal Func<Vector3>? Stroll { get; set; }

    /// <summary>Waits somewhere for players, and is not called away from there.</summary>
    internal bool IsPosted => Stroll is not null;

    /// <summary>What they do as soon as they are there.</summary>
    internal Action? Errand { get; set; }

    /// <summary>Where they came from last.</summary>
    internal Vector3 Before { get; set; }

    /// <summary>Rides, sits or plays: whatever keeps them decides over them.</summary>
    public bool IsBusy { get; set; }

    internal float Speed { get; set; }

    /// <summary>What they play billiards with: one of the plain cues, or what they were given last.</summary>
    internal int Cue { get; set; } = Billiards.PlainCue + (int)(account.Uid % 6);

    /// <summary>When they go on to something else.</summary>
    internal DateTimeOffset Until { get; set; }

    /// <summary>When they may say something unasked again.</summary>
    internal DateTimeOffset SilentUntil { get; set; }
}
