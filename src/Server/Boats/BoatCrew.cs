using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;

namespace Server;

/// <summary>Two players in a boat, and how the boat stands.</summary>
internal sealed class BoatCrew(int boatId, IReadOnlyList<Player> players, string channel, int hp, long since)
{
    private readonly HashSet<(Player, EOpCode)> held = [];

    public int BoatId => boatId;

    /// <summary>Where the two talk.</summary>
    public string Channel => channel;

    /// <summary>Left seat, right seat.</summary>
    public IReadOnlyList<Player> Players => players;

    /// <summary>When the boat set out.</summary>
    public long Since => since;

    /// <summary>Whose client moves the boat; a resident's boat the server moves.</summary>
    public Player Simulator { get; set; } = players.FirstOrDefault(player => player is not Resident) ?? players[0];

    /// <summary>Unset until the boat has been heard of.</summary>
    public Transform Transform { get; set; } = new() { Position = Vector3.Zero };

    public int Hp { get; set; } = hp;

    public int Level { get; set; } = 1;

    public BoatDef.Types.EWeapon Weapon { get; set; }

    public List<BoatDef.Types.Buf> Buffs { get; } = [];

    public int Kills { get; set; }

    /// <summary>What is in the air, or has just burst.</summary>
    public List<BoatShot> Shots { get; } = [];

    /// <summary>Where a resident at the helm makes for, and when they may shoot again.</summary>
    public System.Numerics.Vector2 Goal { get; set; }

    public long NextShot { get; set; }

    /// <summary>The boat that hit this one last.</summary>
    public int Foe { get; set; }

    /// <summary>The way that the engine at each seat works: 1 forward, -1 back, 0 not at all.</summary>
    public int[] Engines { get; } = new int[players.Count];

    public bool IsGoingHome { get; set; }

    /// <summary>Who wants to go home, and until when the other one may steer on.</summary>
    public (Player Player, DateTimeOffset Until)? Leaver { get; set; }

    /// <summary>For how long nothing has been heard of a boat that should move.</summary>
    public TimeSpan Unheard { get; set; }

    public bool ShouldMove => IsGoingHome || Engines.Any(way => way != 0);

    public bool HasHumanPlayers => players.Any(player => player is not Resident);

    public System.Numerics.Vector2 Place => new(Transform.Position.X, Transform.Position.Z);

    public void Press(Player player, EOpCode button, bool isPressed)
    {
        if (isPressed) held.Add((player, button));
        else held.Remove((player, button));
    }

    /// <summary>
    /// What one of the engines does for whoever steers. The left one alone turns the boat to the right, and the other way
    /// round.
    /// </summary>
    public int Steer(Player player, bool isLeft)
    {
        var way = Holds(EOpCode.Forward) ? 1 : Holds(EOpCode.Backward) ? -1 : 0;
        var turn = (Holds(EOpCode.Right) ? 1 : 0) - (Holds(EOpCode.Left) ? 1 : 0);
        return Math.Sign(isLeft ? way + turn : way - turn);

        bool Holds(EOpCode button) => held.Contains((player, button));
    }

    public Boat Describe() => new()
    {
        Base = new BoatDef.Types.Base { Id = boatId, Hp = Hp, Lv = Level, Weapon = Weapon, Buffers = { Buffs } },
        Players = { players.Select(player => player.Uid) },
        LeaderPlayerUid = Simulator.Uid,
        Transform = Transform,
        ChannelUid = channel,
    };
}
