using DefProto;

namespace Client;

/// <summary>Plays the effects of gifts, one at a time for each player, and keeps large effects apart.</summary>
public sealed partial class GiftManager : SingletonOnce<GiftManager>
{
    public const int GiftLovePhoenixId = 100006;
    public const int GiftLoveCarId = 100007;
    public const int GiftGobangAdmireId = 100018;
    public const int GiftGobangSuccessId = 100019;

    private const int UsualCeremonyGift = 200000;

    /// <summary>
    /// Minimum time between two announcements of one player's gifts to others, in seconds. Otherwise, a single player could fill the screen
    /// of everyone in the scene.
    /// </summary>
    private const double AnnouncementInterval = 60;

    /// <summary>Gifts between others that have waited for longer than this are no longer shown, in seconds.</summary>
    private const double MaxWaitTime = 60;

    /// <summary>How long the player's own gifts wait at most, in seconds. This is enough to show all those of a birthday party.</summary>
    private const double MaxOwnWaitTime = 300;

    private readonly Dictionary<int, Template?> GiftsRes = [];
    private readonly List<GiftInfo> playing_gifts = [];
    private readonly List<GiftInfo> waiting_gifts = [];

    /// <summary>When a gift from each player was last announced, by the player's uid.</summary>
    private readonly Dictionary<long, double> announcementTimes = [];

    private static int CeremonyGift =>
        TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.BecomeCoupleGiftID ?? UsualCeremonyGift;

    /// <summary>Adds or updates gifts that the server sells.</summary>
    public static void UpdateAllGifts(IEnumerable<Gift>? gifts)
    {
        foreach (var gift in gifts ?? []) SingletonStatic<GiftsInfoStatic>.Instance.gifts_proto[gift.Id] = gift;
    }

    public static Gift? GetGiftProtoCfg(int giftId) => SingletonStatic<GiftsInfoStatic>.Instance.gifts_proto.GetValueOrDefault(giftId);

    public static TableGift? GetGiftLocalCfg(int giftId) => TableManager.Instance.GetGiftByID(giftId);

    /// <summary>Returns the part of a player's model to which a gift's effect is attached, or null if there is none.</summary>
    public static SceneObject? GetGiftAvatarParent(TableGift? giftRow, Player? player) =>
        player?.avatarObject is { IsAlive: true } model ? model.FindDirectChild(giftRow?.ParentSceneObject ?? "") : null;

    /// <summary>Returns whether the effects of gifts are loaded. If not, the player sees a message.</summary>
    public static bool CheckGiftEffectsReady()
    {
        if (Instance is { IsGiftReady: true }) return true;
        Util.ShowFlyText("礼物资源尚未准备完成，请稍后再试");
        return false;
    }

    /// <summary>Shows a gift that one player has given to another.</summary>
    public void OnFennikGiftEvent(Event sceneEvent)
    {
        var id = sceneEvent.Item?.TypeId ?? 0;
        if (GetGiftProtoCfg(id) is not { } config || GetGiftLocalCfg(id) is not { } row) return;
        var gift = new GiftInfo(config, sceneEvent, row, GetPlayerName(sceneEvent.FromUid), GetPlayerName(sceneEvent.TargetUid))
        {
            ArrivalTime = World.Time.RealNow,
            start_position = GameManager.Instance.GetPlayer(sceneEvent.TargetUid)?.Transform.Position ?? default,
        };
        switch (id)
        {
            case GiftLoveCarId:
                SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.trainController.OnRecvGift(gift);
                break;
            case GiftGobangAdmireId or GiftGobangSuccessId:
                SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnRecvGobangGift(gift, sceneEvent);
                break;
            default:
                waiting_gifts.Add(gift);
                break;
        }
    }

    /// <summary>Returns whether a gift's effect can start without waiting for other gifts.</summary>
    public bool CanPlayGift(int giftId, long receiverUid, Vector3 receiverPosition) =>
        GetGiftLocalCfg(giftId) is { } row
            && !playing_gifts.Concat(waiting_gifts)
                .Any(gift => gift.TargetUid == receiverUid || WouldEffectsOverlap(gift, row, receiverPosition));

    protected override void OnStart() => CheckGiftBundle();

    protected override void OnFrame()
    {
        if (!IsGiftReady || (waiting_gifts.Count == 0 && playing_gifts.Count == 0)) return;
        PrepareGift();
        PlayWatchGift();
    }

    /// <summary>Returns the name of a player in this scene, or of the local player's partner in any scene.</summary>
    private static string GetPlayerName(long uid) => GameManager.Instance.GetPlayer(uid)?.playerData.nick_name
        ?? (uid == DataManager.Instance.CPId ? DataManager.Instance.CPName : uid.ToString());

    private static bool WouldEffectsOverlap(GiftInfo otherGift, TableGift newGiftRow, Vector3 newGiftPosition) =>
        newGiftRow.Watching
            && otherGift.giftLocalConfig.Watching
            && Vector3.Distance(otherGift.Place, newGiftPosition) < newGiftRow.WatchingRadius + otherGift.giftLocalConfig.WatchingRadius;

    private static string GetAnnouncement(GiftInfo gift)
    {
        var own = DataManager.Instance.uid;
        var from = gift.giftEvent.FromUid == own ? "你" : gift.FromName;
        var target = gift.TargetUid == own ? "你" : gift.TargetName;
        var name = gift.giftLocalConfig.Name;
        return gift.IsLuckyBag ? $"{from}打开乐园CP福袋，为{target}送出了{name}礼物！" : $"{from} 送给 {target} 一个 {name}";
    }

    /// <summary>Returns whether the player gives or receives a gift.</summary>
    private static bool IsOwn(GiftInfo gift) =>
        gift.TargetUid == DataManager.Instance.uid || gift.giftEvent.FromUid == DataManager.Instance.uid;

    /// <summary>
    /// Returns whether to show a gift from this giver. Gifts from strangers who have left aren't shown, because the owner may have banned
    /// them.
    /// </summary>
    private static bool IsGiverWelcome(GiftInfo gift) => gift.giftEvent.FromUid is var giver
        && !DataManager.Instance.banList.Contains(giver)
        && (gift.IsLuckyBag || giver == 0 || GameManager.Instance.GetPlayer(giver) is not null
            || SocialSessionDataManager.Instance.IsFriend(giver));

    /// <summary>Moves active effects along with their players, and starts waiting effects when there is enough space.</summary>
    private void PrepareGift()
    {
        var busyUids = new HashSet<long>();
        foreach (var gift in playing_gifts)
        {
            busyUids.Add(gift.TargetUid);
            // On a ride, every effect has to move with its player. Otherwise, it would stay behind in mid-air.
            var goesAlong = gift.giftLocalConfig.Following || GameManager.Instance.GetPlayer(gift.TargetUid) is { IsCarried: true };
            if (goesAlong && gift.FindEffectParent() is { } anchor)
                gift.giftObj!.Transform.Position = anchor.Transform.Position;
        }
        waiting_gifts.RemoveAll(gift => !IsGiverWelcome(gift)
            || World.Time.RealNow - gift.ArrivalTime > (IsOwn(gift) ? MaxOwnWaitTime : MaxWaitTime));
        // Start only the first waiting gift for each player, so that gifts appear in the right order.
        waiting_gifts.RemoveAll(gift => busyUids.Add(gift.TargetUid) && Begin(gift));
    }

    /// <summary>Tries to create the effect of a gift. Returns false if the gift has to wait because another effect is too close.</summary>
    private bool Begin(GiftInfo gift)
    {
        var row = gift.giftLocalConfig;
        var place = GameManager.Instance.GetPlayer(gift.TargetUid)?.Transform.Position ?? gift.start_position;
        if (playing_gifts.Exists(other => WouldEffectsOverlap(other, row, place))) return false;
        if (GetGiftsRes(row)?.CreateObject() is not { } effect) return true;
        effect.SetParent(Object);
        var anchor = gift.FindEffectParent()?.Transform.Position ?? place;
        // Effects that don't follow the player stand on the ground, even if the player is jumping at that moment.
        effect.Transform.Position = row.Following ? anchor : Util.GetUnderFootingGround(anchor, above: 0.5f);
        effect.IsActive = false;
        gift.start_position = place;
        gift.giftObj = effect;
        playing_gifts.Add(gift);
        return true;
    }

    private Template? GetGiftsRes(TableGift giftRow)
    {
        if (GiftsRes.GetValueOrDefault(giftRow.ID) is { } known) return known;
        return GiftsRes[giftRow.ID] = ResourceManager.Instance.LoadWithAssetPath<Template>(giftRow.PreafabPath ?? "");
    }

    private void PlayWatchGift()
    {
        foreach (var gift in playing_gifts)
        {
            if (gift.startUp == 0) Show(gift);
            else if ((World.Time.RealNow - gift.startUp) * 1000 > gift.giftLocalConfig.RunTime) End(gift);
        }
        playing_gifts.RemoveAll(gift => gift.giftObj is null);
    }

    private void Show(GiftInfo gift)
    {
        gift.giftObj!.IsActive = true;
        gift.startUp = World.Time.RealNow;
        var row = gift.giftLocalConfig;
        if (!gift.IsLuckyBag && row.ID == CeremonyGift) return;
        var (giver, isOwnGift) = (gift.giftEvent.FromUid, IsOwn(gift));
        if (!isOwnGift
            && !gift.IsLuckyBag
            && announcementTimes.TryGetValue(giver, out var lastTime)
            && gift.startUp - lastTime < AnnouncementInterval)
            return;
        var isWatched = !gift.IsLuckyBag && MayTurnCameraTo(gift);
        if (isWatched) CameraController.Instance!.WatchGift(gift.giftObj, gift.TargetUid);
        if (!isWatched && !gift.IsLuckyBag && !row.BroadcastAll && (row.NoticeTime <= 0 || !isOwnGift)) return;
        announcementTimes[giver] = gift.startUp;
        ToastTextQueue.ToastText(GetAnnouncement(gift), row.NoticeTime, ToastTextQueue.TYPE.GIFT);
    }

    private static bool MayTurnCameraTo(GiftInfo gift)
    {
        var data = DataManager.Instance;
        if (CameraController.Instance is not { } camera || camera.HasWatchingGift() || GameManager.Instance.selfPlayer is not { } self)
            return false;
        if (!gift.giftLocalConfig.Watching || gift.TargetUid == data.uid) return false;
        var distance = Vector3.Distance(gift.start_position, self.Transform.Position);
        if (distance <= 0 || distance >= gift.giftLocalConfig.WatchingRadius) return false;
        // Don't turn the camera away from the losers' punishment after a contest.
        return data.activityRole == ActivityRole.None
            || data.activityState != ActivityState.Show
            || data.selfTeamID == data.gameResultData?.DefeatId;
    }

    private static void End(GiftInfo gift)
    {
        gift.giftObj!.IsActive = false;
        CameraController.Instance?.EndWatchGift(gift.giftObj);
        gift.giftObj.Destroy();
        gift.giftObj = null;
    }
}
