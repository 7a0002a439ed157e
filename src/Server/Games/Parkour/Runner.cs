using DefProto;

namespace Server;

/// <summary>A player or resident who takes part in a parkour race.</summary>
internal sealed class Runner(Player player, bool isBlue)
{
    public const int MaxCheckpoints = 20;

    /// <summary>The player who runs. This is a new object after each login, but the uid stays the same.</summary>
    public Player Player { get; set; } = player;

    /// <summary>Where the player stood in the park before the race.</summary>
    public PlayerTransform? ParkTransform { get; set; }

    /// <summary>Where the player was on the course when they lost the connection.</summary>
    public PlayerTransform? LastTransform { get; set; }

    /// <summary>Whether the runner's colour is blue, not red. Platforms of the other colour are deadly.</summary>
    public bool IsBlue => isBlue;

    public bool HasArrived { get; set; }

    /// <summary>Whether the runner isn't in the race's scene at the moment.</summary>
    public bool IsAway { get; set; } = true;

    /// <summary>Whether the runner has left the race for good.</summary>
    public bool HasLeft { get; set; }

    public IReadOnlyList<int> Checkpoints { get; set; } = [];

    /// <summary>Controls the runner, or null for human players.</summary>
    public RunnerAI? AI { get; set; }

    public Vector3 Position => Player.Position;

    public int Falls { get; set; }

    public void PrepareForRace() => (HasArrived, Checkpoints, Falls) = (false, [], 0);
}
