using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>A boat as the server sees it.</summary>
public sealed class BoatData
{
    public long LeftPlayerUid { get; set; }

    public long RightPlayerUid { get; set; }

    /// <summary>Whose client moves the boat for everybody.</summary>
    public long LeaderPlayerUid { get; set; }

    /// <summary>Where the boat was last heard of, or last told from here.</summary>
    public Vector3 Pos { get; set; }

    public Quaternion Rot { get; set; } = Quaternion.Identity;

    public float Speed { get; set; }

    public EWeapon weapon { get; set; }

    public int Hp { get; set; }

    public int Level { get; set; }

    /// <summary>Some place is known by now.</summary>
    public bool HasPlace => !Util.Vector3Equals(Pos, default, 3);
}
