using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;

namespace Server;

/// <summary>A boat in the sea battle, with its two players.</summary>
internal sealed class BoatCrew(int boatId, IReadOnlyList<Player> players, string voiceRoomUid, int hp, long startTime)
{
    private readonly HashSet<(Player, EOpCode)> heldButtons = [];

    public int BoatId => boatId;

    public string VoiceRoomUid => voiceRoomUid;

    /// <summary>The boat's two players. The first one sits on the left, and the second one on the right.</summary>
    public IReadOnlyList<Player> Players => players;

    /// <summary>When the boat set out, in Unix milliseconds.</summary>
    public long StartTime => startTime;

    /// <summary>The player whose client moves the boat. The server moves boats that have only residents.</summary>
    public Player Simulator { get; set; } = players.FirstOrDefault(player => player is not Resident) ?? players[0];

    /// <summary>The boat's last known position, or zero if none has been reported yet.</summary>
    public Transform Transform { get; set; } = new() { Position = Vector3.Zero };

    public int Hp { get; set; } = hp;

    public int Level { get; set; } = 1;

    public BoatDef.Types.EWeapon Weapon { get; set; }

    public List<BoatDef.Types.Buf> Buffs { get; } = [];

    public int Kills { get; set; }

    /// <summary>Shots whose hits haven't been reported yet.</summary>
    public List<BoatShot> Shots { get; } = [];

    /// <summary>The position to which a boat with only residents is sailing.</summary>
    public System.Numerics.Vector2 Destination { get; set; }

    public long NextShotTime { get; set; }

    /// <summary>Id of the boat that attacked this one last.</summary>
    public int LastAttackerBoatId { get; set; }

    /// <summary>Directions of the left and right engines. 1 is forward, -1 is backward, and 0 is off.</summary>
    public int[] EngineDirections { get; } = new int[players.Count];

    public bool IsGoingHome { get; set; }

    /// <summary>The players who have asked to sail home, each with the time limit for the trip.</summary>
    public Dictionary<Player, DateTimeOffset> ReturnRequests { get; } = [];

    /// <summary>How long the boat's client has failed to report a new position.</summary>
    public TimeSpan SilentTime { get; set; }

    public bool ShouldMove => IsGoingHome || EngineDirections.Any(direction => direction != 0);

    public bool HasHumanPlayers => players.Any(player => player is not Resident);

    public System.Numerics.Vector2 Position => new(Transform.Position.X, Transform.Position.Z);

    public void RememberButtonState(Player player, EOpCode button, bool isPressed)
    {
        if (isPressed && Enum.IsDefined(button)) heldButtons.Add((player, button));
        else heldButtons.Remove((player, button));
    }

    /// <summary>Returns the direction of an engine, based on the buttons that a player is holding down.</summary>
    public int GetEngineDirection(Player player, bool isLeftEngine)
    {
        var drive = IsHeld(EOpCode.Forward) ? 1 : IsHeld(EOpCode.Backward) ? -1 : 0;
        var turn = (IsHeld(EOpCode.Right) ? 1 : 0) - (IsHeld(EOpCode.Left) ? 1 : 0);
        return Math.Sign(isLeftEngine ? drive + turn : drive - turn);

        bool IsHeld(EOpCode button) => heldButtons.Contains((player, button));
    }

    public Boat CreateBoatMessage() => new()
    {
        Base = new BoatDef.Types.Base { Id = boatId, Hp = Hp, Lv = Level, Weapon = Weapon, Buffers = { Buffs } },
        Players = { players.Select(player => player.Uid) },
        LeaderPlayerUid = Simulator.Uid,
        Transform = Transform,
        ChannelUid = voiceRoomUid,
    };
}
