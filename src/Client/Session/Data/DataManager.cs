/*
 * Holds the player's balance, avatars, props, roles, partner, and stage and host state, which the
 * login and later server messages fill in. The update methods store the new values first and then
 * send an event, so listeners can read the result from here. Some changes go further: SetStageOpen
 * can switch the scene, and SetHostUID changes the activity role. Returning to the start scene
 * only leaves the contest, so the other values here stay until they are overwritten.
 */
using DefProto;

namespace Client;

/// <summary>Everything that the client knows about the local player. This data survives a return to the start scene.</summary>
public sealed partial class DataManager : Singleton<DataManager>, IOnClear
{
    private const int NewestKnownVersion = 26;

    public long uid;
    public List<RoleData> playerRoleList = [];
    public int emojiID;
    public long emojiFinishTime;
    public int appleNum;
    public int bugNum;
    public ulong goldCoin;
    public ulong giftCoin;
    public Dictionary<int, int> propCountDict = [];
    public List<DefProto.Avatar> avatarList = [];
    public List<PaymentItem> payments = [];
    public List<RechargeItem> recharges = [];
    public long interactTreeTime;
    public float lastSpeakTime;
    public string lastSpeakRoomID = "";
    public string familyChannelId = "";
    public long hostUID;
    public bool ownsPark;
    public bool enableGlobalVoice;
    public bool stageOpen;
    public List<long> stagePlayers = [];
    public HashSet<long> banList = [];
    public HashSet<long> byBanList = [];
    public FamilyPublic? loginFamilyData;
    public LoginSceneInfo? loginSceneInfo;

    public enum QualifyingRewardType
    {
        None = 0,
        Coin = 1,
        Ticket = 2,
    }

    /// <summary>
    /// Becomes true with the first call of UpdateMoney, which enables the coin sounds from then on.
    /// </summary>
    private bool hasReceivedBalance;

    public override bool HandleBySelf => true;

    public long CPId { get; private set; }

    public string CPName { get; private set; } = "";

    public int CpAvatar { get; private set; }

    public UserSex CPSex { get; private set; }

    public string CpAccount { get; private set; } = "";

    public int CpVersion { get; private set; }

    public UserSex Sex { get; set; }

    public LabGroupFeature? GroupFeature { get; private set; }

    public string QualifyingRewardABC { get; set; } = "";

    public long ServiceRecommendVersion { get; private set; }

    public bool AlreadyKnowLowVersion { get; private set; }

    /// <summary>
    /// Depends on the account, not on CPId. DismissCouple ends the relationship here by emptying
    /// CpAccount.
    /// </summary>
    public bool HasCP => !string.IsNullOrEmpty(CpAccount);

    /// <summary>
    /// Recharging is allowed while no features are known. Once they are, Recharge has to be 1.
    /// </summary>
    public bool CanRecharge => GroupFeature is null or { Recharge: 1 };

    /// <summary>
    /// Without features the value is 0, which is None.
    /// </summary>
    public QualifyingRewardType QualifyingReward => (QualifyingRewardType)(GroupFeature?.QualifyingReward ?? 0);

    public bool ShouldShowRecommendUpdateView => ServiceRecommendVersion >= NewestKnownVersion && !AlreadyKnowLowVersion;

    /// <summary>
    /// UpdateRoleData adds new roles at the end and changes known ones in place, so the first role
    /// stored stays the main one.
    /// </summary>
    public RoleData? roleData => playerRoleList.Count > 0 ? playerRoleList[0] : null;

    public string nickName => roleData?.nick_name ?? "";

    /// <summary>The address of the player's portrait.</summary>
    public string appIconUrl => MessageMedia.GetPortraitUrl(roleData?.avatar ?? 0);

    public void Init() { }

    public void Reset() => LeaveContest();

    public void OnClear() { }

    /// <summary>
    /// Finds the role by uid and changes the existing object, so code that already holds it sees
    /// the new name and portrait. The other fields of a known role are not copied.
    /// </summary>
    public void UpdateRoleData(RoleData newData)
    {
        if (playerRoleList.Find(role => role.uid == newData.uid) is not { } known)
        {
            playerRoleList.Add(newData);
            return;
        }
        known.avatar = newData.avatar;
        known.nick_name = newData.nick_name;
    }

    public void UpdateMoneyList(IEnumerable<Money>? moneys)
    {
        if (moneys is null) return;
        // Starts with the current amounts, so that a currency missing from the list keeps its
        // value. With 100 gold and 20 gift coins, a list with only 50 gift coins leads to
        // UpdateMoney(100, 50). Calling it once after the loop also means only one sound and one
        // event.
        var (gold, gift) = (goldCoin, giftCoin);
        foreach (var money in moneys)
        {
            if (money.Type == Money.Types.Type.GoldCoin) gold = (ulong)money.Amount;
            else if (money.Type == Money.Types.Type.GiftCoin) gift = (ulong)money.Amount;
        }
        UpdateMoney(gold, gift);
    }

    public void UpdateMoney(ulong goldCoin, ulong giftCoin)
    {
        // The old total has to be read before the fields are overwritten. Only totals are
        // compared: going from 100 gold and 20 gift coins to 90 and 30 stays at 120 and is silent,
        // but the event is still sent.
        var (before, now) = (this.goldCoin + this.giftCoin, goldCoin + giftCoin);
        (this.goldCoin, this.giftCoin) = (goldCoin, giftCoin);
        // Play no sound for the first balance, because the player hasn't earned or spent anything yet.
        if (hasReceivedBalance && now != before) SoundManager.Instance.Play(now > before ? "coins_in" : "coins_out");
        hasReceivedBalance = true;
        Dispatch(EventType.MoneyChanged);
    }

    public void UpdateAvatarData(IEnumerable<DefProto.Avatar> avatars)
    {
        avatarList = [.. avatars];
        Dispatch(EventType.AvatarDataChanged);
    }

    /// <summary>
    /// Replaces all counts, so a prop that is not in the list is no longer known. If an ID occurs
    /// twice, the last amount counts.
    /// </summary>
    public void UpdatePropCount(IEnumerable<PlayerProps> props)
    {
        propCountDict.Clear();
        foreach (var prop in props) propCountDict[prop.Id] = prop.Amount;
        Dispatch(EventType.PropCountChange);
    }

    /// <summary>
    /// Lowers the local count without waiting for the server, and the next UpdatePropCount
    /// overwrites it. Unknown props are ignored. The count stops at 0, so using 3 of 2 leaves 0.
    /// </summary>
    public void ConsumeFreeProp(int propId, int count)
    {
        if (!propCountDict.TryGetValue(propId, out var left)) return;
        propCountDict[propId] = Math.Max(left - count, 0);
        Dispatch(EventType.PropCountChange);
    }

    /// <summary>Stores which players the local player has blocked, and which ones have blocked the local player.</summary>
    public void UpdateBlackList(IEnumerable<BlackList>? lists)
    {
        foreach (var list in lists ?? [])
        {
            // Only the list for voice is used, and it replaces both sets completely.
            if (list.Type != (int)BlackList.Types.Type.Voice) continue;
            (banList, byBanList) = ([.. list.BanList], [.. list.ByOtherBanList]);
        }
    }

    /// <summary>Adds the coin packages and payment methods that are available on this platform.</summary>
    public void UpdateRecharge(SCRechargeInfo? info)
    {
        // Items whose ID is already stored are skipped, so receiving the same information again
        // doesn't list them twice.
        if (info is null) return;
        foreach (var item in info.Recharges)
            if (item.Platform == PlatformCompatManager.PlatformName && !recharges.Exists(known => known.Id == item.Id)) recharges.Add(item);
        foreach (var item in info.Payments)
            if (item.Platform == PlatformCompatManager.PlatformName && !payments.Exists(known => known.Id == item.Id)) payments.Add(item);
    }

    public void SetCPInfo(SCCoupleLogin couple)
    {
        (CPId, CPName, CpAvatar, CPSex, CpAccount, CpVersion) =
            (couple.CpUid, couple.CpName, couple.CpAvatar, couple.CpSex, couple.CpAccount, couple.Version);
        Dispatch(EventType.CPLogin);
    }

    /// <summary>
    /// The message has no name or portrait, so they are taken from the partner's player in the
    /// scene. If the partner isn't there, both stay as they were.
    /// </summary>
    public void UpdateCPInfo(SCCouplePush.Types.Info info)
    {
        CPId = info.Uid;
        CpAccount = info.Account;
        CPSex = info.Sex;
        if (GameManager.Instance.GetPlayer(info.Uid) is { } partner)
            (CPName, CpAvatar) = (partner.playerData.nick_name, partner.playerData.avatar);
        Dispatch(EventType.NewCouple);
    }

    public void DismissCouple(SCCoupleDismissPush push)
    {
        (CPId, CPName, CpAvatar, CPSex, CpAccount) = (0, "", 0, UserSex.UsUnknown, "");
        Dispatch(EventType.DismissCouple);
    }

    /// <param name="NoSwitchScene">Whether the player stays in their current scene. Otherwise, they enter the stage when it opens, and
    /// leave it when it closes.</param>
    public void SetStageOpen(bool value, bool NoSwitchScene)
    {
        // The state arrives with each scene update, so only a real change may continue. Otherwise,
        // the event and the scene switch would be repeated.
        if (value == stageOpen) return;
        stageOpen = value;
        Dispatch(EventType.StageStateChanged);
        if (NoSwitchScene) return;
        var scene = SceneMan.Instance.GetCurrentSceneType();
        // Only players in the main scene are moved to the stage, and not from the start of an
        // activity until its results and show are over. A player in the Gaming state gets the
        // event but stays. When the stage closes, only players in the stage scene are moved, and
        // their position is corrected after they arrive.
        if (value && scene == SceneType.MainScene
            && activityState is not (ActivityState.Start or ActivityState.Gaming or ActivityState.Result or ActivityState.Show))
            GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null);
        else if (!value && scene == SceneType.StageScene)
            GameManager.Instance.SwitchScene(SceneType.MainScene, 0, () => ActivityManager.Instance.FixPlayerPosition(activityState, null));
    }

    /// <summary>
    /// Compares the old and new lists to see whether the local player came or went. If uid is 7, a
    /// change from [3, 7] to [3] sends SelfExitStage. StagePlayerChange is sent on each call, even
    /// if the lists are equal, and carries the new list before the old one.
    /// </summary>
    public void OnStageUpdate(List<long> performerUids)
    {
        var oldUids = stagePlayers;
        stagePlayers = performerUids;
        var (was, stands) = (oldUids.Contains(uid), performerUids.Contains(uid));
        if (stands && !was) Dispatch(EventType.SelfEnterStage);
        if (was && !stands)
        {
            // ExitBySelf marks that the player left by choice, so the message about being removed
            // is not shown. It is reset afterwards, so that it applies to one exit only.
            if (!GameService.Instance.ExitBySelf) Util.ShowFlyText("你被主持人请离舞台");
            GameService.Instance.ExitBySelf = false;
            Dispatch(EventType.SelfExitStage);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.StagePlayerChange, performerUids, oldUids);
    }

    /// <summary>
    /// The event is sent only if the host changed. The local role changes only if the local player
    /// is the new or previous host. If uid is 7 and the host changes from 7 to 9, the player
    /// becomes a Player with a selfTeamID above 0, and None otherwise.
    /// </summary>
    public void SetHostUID(long hostUID)
    {
        var before = this.hostUID;
        this.hostUID = hostUID;
        if (before != hostUID) EventDispatcher.Instance.DispatchEvent(EventType.HostPlayerUpdate, before, hostUID);
        if (hostUID == uid) SetActivityRole(ActivityRole.Host);
        else if (before == uid) SetActivityRole(selfTeamID > 0 ? ActivityRole.Player : ActivityRole.None);
    }

    /// <summary>
    /// An avatar with a price of 0 is available without being owned. Others need an entry that
    /// hasn't expired by the server's clock in milliseconds, and one that expires exactly now still
    /// counts. IDs missing from the table are unavailable.
    /// </summary>
    public bool IsAvatarAvailable(int avatarID)
    {
        if (TableManager.Instance.GetAvatarByID(avatarID) is not { } row) return false;
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        return row.Price == 0 || avatarList.Exists(avatar => avatar.Id == avatarID && avatar.ValidTime >= now);
    }

    /// <summary>
    /// Returns 0 for avatars that are not in the list. This can include free ones, so 0 doesn't
    /// mean that the avatar is unavailable.
    /// </summary>
    public long GetAvatarValidTime(int avatarID) => avatarList.Find(avatar => avatar.Id == avatarID)?.ValidTime ?? 0;

    public bool IsPlayerOnStage(long uid) => stagePlayers.Contains(uid);

    /// <summary>Tells the player once if a newer version of the game exists.</summary>
    /// <param name="onClosedCallback">Runs when the player closes the message. It doesn't run if there is no message.</param>
    public void TryShowRecommendUpdateView(Action? onClosedCallback = null)
    {
        if (!ShouldShowRecommendUpdateView) return;
        List<UIMsgSecondaryBtnItem.SecondaryItemData> buttons = [new() { BtnTxtInfo = "确认", OnBtnClickAction = Close }];
        UIManager.Instance.ShowSecondaryConfirm(
            "", "当前版本较低，部分新内容无法体验，建议您更新到最新版本。", buttons, UIMsgSecondaryConfirm.ShowBtnEnum.Blue, Close);

        // Used for the button and for closing the window. The flag is set before the callback
        // runs, so a callback that calls TryShowRecommendUpdateView again doesn't open a second
        // message.
        void Close()
        {
            AlreadyKnowLowVersion = true;
            onClosedCallback?.Invoke();
        }
    }

    private static void Dispatch(string eventName) => EventDispatcher.Instance.DispatchEvent(eventName);
}
