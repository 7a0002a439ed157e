/*
 * Lists the wishes in pages and starts a new wish together with the partner. On opening, the
 * window draws the wishes that ParkDataManager already holds, then asks the server for the list,
 * and the WishingListUpdate event redraws the pages. A click on the wish button passes several
 * checks in order: a partner, the same voice channel, the coins, and whether the partner can
 * interact. Only then is the partner invited.
 */
using DefProto;
using Choice = Client.UIMsgSecondaryBtnItem.SecondaryItemData;

namespace Client;

/// <summary>Shows the wishes that couples have made, and lets the player and their partner make one.</summary>
public sealed class UIWishingTree : UIPopWindow
{
    /// <summary>
    /// Has to match the number of Items in UIWishingTreePage, which counts with its own array. With
    /// fewer items there, the last wishes would be missing; with more, empty pages would follow.
    /// </summary>
    private const int PageItem = 6;
    private const float InvitePause = 60;
    private const float ShortHint = 0.5f;
    private const float LongHint = 2;

    public Text textGoldCoin;
    public Text textGiftCoin;
    public Text CostText;
    public LongList scrollView;
    public SceneObject EmptyObj;

    private int CurrentPrice;

    private static bool IsInVoiceWithPartner => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(DataManager.Instance.CPId);

    /// <summary>For usage statistics: 0 means no partner, 1 a partner elsewhere, and 2 a partner in the same voice channel.</summary>
    private static string PartnerStatus => !DataManager.Instance.HasCP ? "0" : IsInVoiceWithPartner ? "2" : "1";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        UpdateCoins();
        // Draws wishes that are already known without waiting for the server. ShowPages also sets
        // EmptyObj, so hiding it has to come afterwards.
        ShowPages();
        // Don't show the text for an empty tree before the server has sent the wishes.
        EmptyObj.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, UpdateCoins);
        EventDispatcher.Instance.AddListener(EventType.WishingListUpdate, ShowPages);
        EventDispatcher.Instance.AddListener(EventType.TakeWishingStart, Close);
        InitPrice();
        GameService.Instance.QueryWishTreeList();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "wish_tree"), ("param1", PartnerStatus));
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.TwishTree, ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    public void UpdateCoins()
    {
        textGoldCoin.Value = DataManager.Instance.goldCoin.ToString();
        textGiftCoin.Value = DataManager.Instance.giftCoin.ToString();
    }

    public void InitPrice()
    {
        // Players without a partner can't make a wish yet, so hide its price.
        CostText.Object.Parent!.IsActive = DataManager.Instance.HasCP;
        // Kept in a field, so that OnClickWishing checks the coins against the price that the
        // player sees.
        CurrentPrice = ParkDataManager.Instance.GetCurrentTakeWishingPrice();
        CostText.Value = SceneParkController.FormatPrice("X", CurrentPrice);
    }

    /// <summary>
    /// Counts pages, not wishes, and rounds up: 13 wishes give 18 / 6 = 3 pages, 12 give 17 / 6 =
    /// 2, and none give 5 / 6 = 0.
    /// </summary>
    public int GetItemCount() => (ParkDataManager.Instance.WishingItemIDs.Count + PageItem - 1) / PageItem;

    public void UpdateItemInfo(SceneObject item, int pageIndex) => item.Get<UIWishingTreePage>()!.Setup(pageIndex);

    public void OnClickRecharge() => RechargeManager.Instance.OpenRechargeWindow("WishingTree");

    public void OnClickWishing()
    {
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "wish_click"), ("param1", PartnerStatus));
        // Comes first, because the checks below look up the partner by CPId.
        if (!DataManager.Instance.HasCP)
        {
            UIManager.Instance.OpenPopWindow(
                UIDef.UICpSelect, window => SceneParkController.CloseWhenInvited(window, FacilityType.TbecomeCouple));
            Close();
            return;
        }
        var partner = GameManager.Instance.GetPlayer(DataManager.Instance.CPId);
        if (!IsInVoiceWithPartner)
        {
            // A partner in the same scene only needs a hint to join the voice channel. One who
            // isn't here can be invited over.
            if (partner is not null) Util.ShowFlyText("需要与CP一起进行许愿", LongHint);
            else ShowInviteCpWindow();
            return;
        }
        if (RechargeManager.Instance.CheckCoinAndrRecharge(CurrentPrice, "take_wishing")) return;
        // The partner can be in the voice channel without being in this scene. Then there is no
        // player to check, and the invitation is sent anyway.
        if (partner is not null && !partner.CheckOtherPlayerCanInteractable()) return;
        GameService.Instance.InviteCpTakeWishing(
            DataManager.Instance.CPId,
            _ =>
            {
                // The reply can arrive after the window has gone.
                if (IsAlive) Close();
            },
            (code, _) =>
            {
                // If the partner has started a wish first, this window has closed, and the error doesn't matter.
                if (!m_IsClose) RefusalTexts.ShowInviteeRefusal(code, "许愿失败，请重试");
            });
    }

    public void ShowInviteCpWindow() => UIManager.Instance.ShowSecondaryConfirm(
        "", "需要与CP一同许愿", [new Choice { BtnTxtInfo = "邀请CP", OnBtnClickAction = InvitePartnerToScene }, new Choice { BtnTxtInfo = "取消" }],
        UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);

    private static void InvitePartnerToScene()
    {
        var park = ParkDataManager.Instance;
        var now = World.Current.Time.Now;
        // The time is kept in ParkDataManager, so reopening the window doesn't end the pause. 0
        // means that no invitation has been sent; without that check, the first one could be
        // refused while the clock is still below 60.
        if (park.LastWishingInviteCpTime != 0 && now - park.LastWishingInviteCpTime <= InvitePause)
        {
            Util.ShowFlyText("请勿短时间内重复邀请", ShortHint);
            return;
        }
        // Set before the reply comes, so an invitation to a partner who is offline also starts the
        // pause.
        park.LastWishingInviteCpTime = now;
        GameService.Instance.CSCoupleInviteReq(reply => Util.ShowFlyText(reply.IsOnline ? "已成功发送邀请" : "您的CP当前并未在线", ShortHint));
    }

    private void ShowPages()
    {
        scrollView.Show(GetItemCount(), UpdateItemInfo, keepsPlace: true);
        EmptyObj.IsActive = GetItemCount() == 0;
    }
}
