namespace Client;

public sealed partial class GiftManager
{
    /// <summary>One gift that has been given.</summary>
    public sealed record GiftInfo(
        DefProto.Gift giftConfig, DefProto.Event giftEvent, TableGift giftLocalConfig, string FromName, string TargetName)
    {
        /// <summary>Where the receiver stood when it was given, then where it began.</summary>
        public Vector3 start_position { get; set; }

        /// <summary>The effect, from its beginning to its end.</summary>
        public SceneObject? giftObj { get; set; }

        /// <summary>When it began to play, in real time; 0 before that.</summary>
        public double startUp { get; set; }

        public long TargetUid => giftEvent.TargetUid;

        public bool IsLuckyBag => giftEvent.TypeId == DefProto.Event.Types.EventType.BlindBox;

        public Vector3 Place => giftLocalConfig.Following && giftObj is not null ? giftObj.Transform.Position : start_position;

        public SceneObject? FindAnchor() => GetGiftAvatarParent(giftLocalConfig, GameManager.Instance.GetPlayer(TargetUid));
    }
}
