using DefProto;

namespace Client;

public abstract partial class SubGameTank
{
    /// <summary>What the client knows of a tank.</summary>
    public sealed class TankData
    {
        public long Id;
        public TankBattle.Types.PlayerType PlayerType;
        public int TankType;
        public int Hp;
        public int Level;

        /// <summary>Tiles a second.</summary>
        public float Speed;

        /// <summary>The direction in which it drives; zero while it stands.</summary>
        public Vector3 Velocity;
        public Vector3 Position;
        public TankBattle.Types.FaceTo FaceTo;

        /// <summary>As many of its bullets may fly at once.</summary>
        public int MaxBullet;

        /// <summary>An enemy's wait between two shots, in seconds.</summary>
        public float AttackIntervalMin;
        public float AttackIntervalMax;
        public bool WithProp;
    }
}
