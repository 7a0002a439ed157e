using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>A boat's crew, position and health in the sea battle, as last known to the server.</summary>
public sealed class BoatData
{
    public long LeftPlayerUid { get; set; }

    public long RightPlayerUid { get; set; }

    /// <summary>The player whose client moves the boat for everyone. The server moves boats that have only residents.</summary>
    public long LeaderPlayerUid { get; set; }

    /// <summary>The last position that was received from the server, or sent to it.</summary>
    public Vector3 Pos { get; set; }

    public Quaternion Rot { get; set; } = Quaternion.Identity;

    public float Speed { get; set; }

    public EWeapon weapon { get; set; }

    public int Hp { get; set; }

    public int Level { get; set; }

    public bool HasPosition => !Util.Vector3Equals(Pos, default, 3);
}
