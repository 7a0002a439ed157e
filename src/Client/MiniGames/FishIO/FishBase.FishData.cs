using Owner = DefProto.FishIO.Types.OwnerType;

namespace Client;

public abstract partial class FishBase
{
    /// <summary>What this client knows about a fish in the arena.</summary>
    public sealed class FishData
    {
        public long Id;
        public Owner PlayerType;

        /// <summary>Uid of the player to whom the fish belongs. It is also set if the AI controls the fish in place of a player.</summary>
        public long PlayerId;
        public int FishType;
        public int WeaponType;
        public bool IsAi;
        public string PlayerName = "";

        /// <summary>Position of the fish at the time given by <see cref="SyncTimeStamp"/>.</summary>
        public Vector3 Position;

        /// <summary>Direction in which the fish is swimming, or zero if it isn't moving.</summary>
        public Vector3 Direction;
        public Quaternion Rotation = Quaternion.Identity;
        public float CurrentSpeed;
        public long SyncTimeStamp;
        public float Energy;
        public float MaxSpeed;
        public float FishScale = 1;
        public float TurboSpeed;

        /// <summary>How fast the fish turns, in degrees per second.</summary>
        public float TurnSpeed;
        public int WeaponLevel;
        public List<int> HeadOnWeaponFishIds = [];
    }
}
