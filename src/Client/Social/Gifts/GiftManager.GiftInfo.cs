namespace Client;

public sealed partial class GiftManager
{
    /// <summary>A gift that someone has given, with the state of its effect.</summary>
    public sealed record GiftInfo(
        DefProto.Gift giftConfig, DefProto.Event giftEvent, TableGift giftLocalConfig, string FromName, string TargetName)
    {
        /// <summary>When the gift was given, in seconds of real time.</summary>
        public double ArrivalTime { get; init; }

        /// <summary>The recipient's position when the gift was given. It is updated when the effect starts.</summary>
        public Vector3 start_position { get; set; }

        /// <summary>The effect in the scene, or null while it isn't playing.</summary>
        public SceneObject? giftObj { get; set; }

        /// <summary>When the effect started, in seconds of real time. 0 means that it hasn't started yet.</summary>
        public double startUp { get; set; }

        public long TargetUid => giftEvent.TargetUid;

        public bool IsLuckyBag => giftEvent.TypeId == DefProto.Event.Types.EventType.BlindBox;

        public Vector3 Place => giftLocalConfig.Following && giftObj is not null ? giftObj.Transform.Position : start_position;

        public SceneObject? FindEffectParent() => GetGiftAvatarParent(giftLocalConfig, GameManager.Instance.GetPlayer(TargetUid));
    }
}
