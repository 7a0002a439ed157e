using DefProto;

namespace Server;

/// <summary>Somebody in a race.</summary>
internal sealed class Runner(Player player, bool isBlue)
{
    public const int MostCheckpoints = 20;

    /// <summary>Whoever logs in again is another <see cref="Server.Player"/> with the same uid.</summary>
    public Player Player { get; set; } = player;

    /// <summary>Where the player stood in the park.</summary>
    public PlayerTransform? Before { get; set; }

    /// <summary>Where they were when their line was lost.</summary>
    public PlayerTransform? Last { get; set; }

    /// <summary>Runs in blue, and keeps off red.</summary>
    public bool IsBlue => isBlue;

    public bool HasArrived { get; set; }

    /// <summary>Is not in the scene now.</summary>
    public bool IsAway { get; set; } = true;

    /// <summary>Won't come back.</summary>
    public bool HasLeft { get; set; }

    public IReadOnlyList<int> Checkpoints { get; set; } = [];

    /// <summary>What moves a resident.</summary>
    public RunnerAI? Pace { get; set; }

    public Vector3 Position => Player.Position;

    public int Falls { get; set; }

    public void Start() => (HasArrived, Checkpoints, Falls) = (false, [], 0);
}
