using DefProto;

namespace Client;

public abstract partial class SubGameTank
{
    /// <summary>A tank's data, as far as the client knows it.</summary>
    public sealed class TankData
    {
        public long Id;
        public TankBattle.Types.PlayerType PlayerType;
        public int TankType;
        public int Hp;
        public int Level;

        /// <summary>The tank's speed in tiles per second.</summary>
        public float Speed;

        /// <summary>
        /// The direction in which a player's tank is driving, or zero if it is standing still. It is always zero for enemies.
        /// </summary>
        public Vector3 Velocity;
        public Vector3 Position;
        public TankBattle.Types.FaceTo FaceTo;

        /// <summary>How many of the tank's bullets can be in flight at the same time.</summary>
        public int MaxBullet;

        /// <summary>The shortest time between an enemy's shots, in seconds.</summary>
        public float AttackIntervalMin;
        public float AttackIntervalMax;
        public bool WithProp;
    }
}
