using DefProto;

namespace Server;

/// <summary>Two players in a boat, and how the boat stands.</summary>
internal sealed class Crew(int boatId, IReadOnlyList<Player> players, string channel, int hp, long since)
{
    public int BoatId => boatId;

    /// <summary>Left seat, right seat.</summary>
    public IReadOnlyList<Player> Players => players;

    public string Channel => channel;

    /// <summary>When the boat set out.</summary>
    public long Since => since;

    /// <summary>Whose client moves the boat; a resident's boat the server moves.</summary>
    public Player Leader { get; set; } = players.FirstOrDefault(player => player is not Resident) ?? players[0];

    /// <summary>Unset until the boat has been heard of.</summary>
    public Transform Transform { get; set; } = new() { Position = new DefProto.Vector3() };

    public int Hp { get; set; } = hp;

    public int Level { get; set; } = 1;

    public BoatDef.Types.EWeapon Weapon { get; set; }

    public List<BoatDef.Types.Buf> Buffs { get; } = [];

    public int Kills { get; set; }

    /// <summary>A shot of which the hits are still to be told, and until when.</summary>
    public (Player By, BoatDef.Types.EWeapon Weapon, int FromBoat, long Until)? Pending { get; set; }

    /// <summary>Where a resident at the helm makes for, and when they may shoot again.</summary>
    public System.Numerics.Vector2 Goal { get; set; }

    public long NextShot { get; set; }

    /// <summary>How often each button of a player with a resident beside them has changed.</summary>
    public Dictionary<CSBoatOperate.Types.EOpCode, int> Presses { get; } = [];

    public bool HasGuests => players.Any(player => player is not Resident);

    public System.Numerics.Vector2 Place => new(Transform.Position.X, Transform.Position.Z);

    public Boat Describe() => new()
    {
        Base = new BoatDef.Types.Base { Id = boatId, Hp = Hp, Lv = Level, Weapon = Weapon, Buffers = { Buffs } },
        Players = { players.Select(player => player.Uid) },
        LeaderPlayerUid = Leader.Uid,
        Transform = Transform,
        ChannelUid = channel,
    };
}
