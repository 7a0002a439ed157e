using Owner = DefProto.FishIO.Types.OwnerType;

namespace Client;

public abstract partial class FishBase
{
    /// <summary>What this client knows of a fish.</summary>
    public sealed class FishData
    {
        public long Id;
        public Owner PlayerType;

        /// <summary>Whose fish it is; also set for those that play in somebody's place.</summary>
        public long PlayerId;
        public int FishType;
        public int WeaponType;
        public bool IsAi;
        public string PlayerName = "";

        /// <summary>Where it was at <see cref="SyncTimeStamp"/>.</summary>
        public Vector3 Position;

        /// <summary>Where it swims; zero when it stands still.</summary>
        public Vector3 Direction;
        public Quaternion Rotation = Quaternion.Identity;
        public float CurrentSpeed;
        public long SyncTimeStamp;
        public float Energy;
        public float MaxSpeed;
        public float FishScale = 1;
        public float TurboSpeed;

        /// <summary>Degrees a second.</summary>
        public float TurnSpeed;
        public int WeaponLevel;
        public List<int> HeadOnWeaponFishIds = [];
    }
}
