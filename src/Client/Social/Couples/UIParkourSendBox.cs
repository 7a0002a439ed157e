/*
 * Runs the lucky bag window from opening to sending. OnOpened sets texts and the starting price by
 * client type, shows the current bags and then listens for changes. Changes lead to
 * UpdateWindowState, which picks the view and calls ShowGifts when a bag can be sent. ShowGifts
 * fills the items from the player's own offer, and OnGiftSelected keeps m_OpenPrice in step with
 * the selected item. OnClickSendGift relies on that price for the coin check and sends only the
 * item's index to the server.
 */
using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>A window that shows how full the couple's lucky bag is, and lets the player send a full one.</summary>
public sealed partial class UIParkourSendBox : UIPopWindow
{
    private const string m_ClientCInfo = "最低7折价格赠送CP礼物";
    private const string m_ClientBInfo = "收到对方赠送CP陪伴福袋";
    /// <summary>
    /// Compared with differences of World.Time.Now in OnInviteClick.
    /// </summary>
    private const float InvitePause = 60;

    private static readonly Color CanRefresh = new(0, 222 / 255f, 231 / 255f);
    private static readonly Color CanNotRefresh = new(180 / 255f, 180 / 255f, 180 / 255f);

    public Image m_ProgressBarImg;
    public Text m_ProgressBarTxt;
    public Slider m_ProgressSlider;
    public Text m_SendGiftTxt;
    public Text m_SelectedNameTxt;
    public Image m_SelectedNameImg;
    public Text m_ExpenditureTxt;
    public Text m_NoCpBTxt;
    public Text m_NoCpCTxt;
    public UIBlindBoxGiftItem[] m_UIBlindBoxItemArray;
    public Image m_BlindBoxRefreshImg;

    private bool m_IsClientB;
    /// <summary>
    /// Used until a selected gift supplies its own price.
    /// </summary>
    private int m_OpenPrice = 100;
    /// <summary>
    /// Fallback for the price range. The hint texts show it as it is, and OnIntroduceClick reads
    /// its upper end, so it must keep the form "low-high".
    /// </summary>
    private string m_IntroduceInfo = "108-13140";

    private static BlindBoxDataManager Bags => BlindBoxDataManager.Instance;

    /// <summary>
    /// The offer stored under the player's own uid, or null if there is no bag state or no such
    /// entry.
    /// </summary>
    private static SCBlindboxDetail? OwnGiftOffer => Bags.SCBlindboxState?.BoxDetail.GetValueOrDefault(DataManager.Instance.uid);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // Must be set before OnBagsChanged below, because the choice of view and the gift items
        // depend on it.
        m_IsClientB = HostAppInfo.Instance.client_type == "b";
        m_ClientBGiftInfoOBj.IsActive = m_IsClientB;
        // Only the first entry of the first configuration row is used. A missing table, row or
        // entry leaves the fallback range.
        if (TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.BlindBoxContentIntroduction is [var range, ..])
            m_IntroduceInfo = range;
        if (m_IsClientB) m_OpenPrice = 0;
        foreach (var item in m_UIBlindBoxItemArray) item.m_Toggle.Changed.Add(OnGiftSelected);
        m_SendGiftTxt.Value = m_IsClientB ? m_ClientBInfo : m_ClientCInfo;
        m_NoCpBTxt.Value = $"可获得{m_IntroduceInfo}金币对应积分哦～";
        m_NoCpCTxt.Value = $"可随机送出{m_IntroduceInfo}金币礼物哦～";
        // Shows the bags that are already known, since the listeners below hear only of later
        // changes. A null state is allowed.
        OnBagsChanged(Bags.SCBlindboxState);
        var events = EventDispatcher.Instance;
        events.AddListener<SCBlindboxState>(EventType.BlindBoxStateUpdate, OnBagsChanged);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersEnteredOrLeft);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayersEnteredOrLeft);
        events.AddListener<bool>(EventType.SelfAndCPInSameVoiceRoomChange, OnSharedVoiceChannelChanged);
        // Parting changes the couple data, so the view is worked out again and the window stays
        // open.
        events.AddListener(EventType.DismissCouple, UpdateWindowState);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "cp_bag_pop"));
    }

    public void OnClickSendGift()
    {
        // Ignore the click until the new gifts have arrived. Otherwise, the player would pay for a gift that they haven't seen yet.
        if (GameService.Instance.IsExchangingGifts) return;
        // FindIndex returns -1 when no gift is selected, and Max turns that into 0, the first
        // gift.
        var chosen = Math.Max(Array.FindIndex(m_UIBlindBoxItemArray, item => item.IsSelected()), 0);
        // A true result means that the purchase must not go ahead now. The window stays open, so
        // the player can try again.
        if (RechargeManager.Instance.CheckCoinAndrRecharge(m_OpenPrice, "BlindboxUse")) return;
        GameService.Instance.CSBlindboxUseReq(
            chosen,
            _ =>
            {
                // If the partner is in another scene, the player can't see the gift arrive, so show a message.
                if (!BlindBoxDataManager.IsCpInScene()) Util.ShowFlyText("福袋已经送到啦", 1);
                CloseIfAlive();
            },
            (code, message) =>
            {
                // Failures that match none of these cases close the window without a message.
                if (BlindBoxDataManager.IsPartnerVersionTooOld(code, message)) Util.ShowFlyText("对方版本过低，无法开启福袋");
                else if (code == "OBE-032" || message == "coin is not enough") Util.ShowFlyText("金币及礼物币不足，请充值", 2);
                else if (code == "OBE-501") Util.ShowFlyText("您的CP当前并未在线", 2);
                else if (code == "OBE-103") Util.ShowFlyText("你的CP正在玩别的，等TA回到乐园再送吧", 2);
                CloseIfAlive();
            });
    }

    public void OnClickRefreshGiftItem()
    {
        // The pattern also fails for a null offer, so a click without an offer does nothing.
        if (OwnGiftOffer is { AvailableRefreshTimes: > 0 }) GameService.Instance.OnCSBlindBoxRefresh();
    }

    public void OnInviteClick()
    {
        var now = World.Time.Now;
        // A time of 0 means that no invitation has been recorded. After one at 100, a click at 160
        // is still refused and a click at 161 goes through.
        if (Bags.RecordInviteTime != 0 && now - Bags.RecordInviteTime <= InvitePause)
        {
            Util.ShowFlyText("请勿短时间内重复邀请");
            Close();
            return;
        }
        // Stored in BlindBoxDataManager, so the pause outlasts this window. It's set before the
        // request, so it also runs after a failed invitation.
        Bags.RecordInviteTime = now;
        GameService.Instance.CSCoupleInviteReq(
            reply =>
            {
                Util.ShowFlyText(reply.IsOnline ? "已成功发送邀请" : "您的CP当前并未在线");
                CloseIfAlive();
            },
            (_, _) => Util.ShowFlyText("邀请失败"));
    }

    /// <summary>
    /// Only the second button has an action. The view changes through the DismissCouple event, not
    /// here.
    /// </summary>
    public void OnPartClick() => UIManager.Instance.ShowSecondaryConfirm(
        "", $"真的要和{DataManager.Instance.CPName}分开吗？\n福袋会清空，狗狗会留在你们共同的家里。",
        [
            new() { BtnTxtInfo = "再想想" },
            new()
            {
                BtnTxtInfo = "分开", OnBtnClickAction = () => GameService.Instance.DismissCouple((_, reason) => Util.ShowFlyText(reason, 2))
            },
        ],
        UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);

    /// <summary>
    /// Used by server callbacks, which can arrive after the player has closed the window.
    /// </summary>
    private void CloseIfAlive()
    {
        if (IsAlive) Close();
    }

    private void OnBagsChanged(SCBlindboxState? state)
    {
        // Without a state the bar keeps its last values, but the view is still updated, because it
        // also depends on the couple data.
        if (state is not null) UIBindBox.ShowProgress(state, m_ProgressBarTxt, m_ProgressSlider);
        UpdateWindowState();
    }

    private void OnPlayersEnteredOrLeft(List<Player> players)
    {
        // Other players come and go often, and only the partner's presence affects the view.
        if (players.Exists(player => player.playerData.uid == DataManager.Instance.CPId)) UpdateWindowState();
    }

    /// <summary>
    /// The new value isn't needed here, because ShowWindowState reads IsInSameVoiceRoom itself.
    /// </summary>
    private void OnSharedVoiceChannelChanged(bool isInSameChannel) => UpdateWindowState();

    /// <summary>Shows the price of the chosen gift.</summary>
    private void OnGiftSelected(bool isOn)
    {
        // Runs when a toggle goes on or off and ignores isOn. If nothing is selected at that
        // moment, the last price stays.
        if (Array.Find(m_UIBlindBoxItemArray, item => item.IsSelected()) is { } chosen) m_OpenPrice = chosen.Price;
        m_ExpenditureTxt.Value = m_OpenPrice.ToString();
    }

    private void ShowGifts()
    {
        (m_SelectedNameTxt.Value, var avatar) = (DataManager.Instance.CPName, DataManager.Instance.CpAvatar);
        Util.ShowHeadPic(m_SelectedNameImg, avatar);
        var offer = OwnGiftOffer;
        for (var i = 0; i < m_UIBlindBoxItemArray.Length; i++)
        {
            // A null offer makes the comparison false, so all items are hidden. With 2 groups,
            // items 0 and 1 are filled and the rest are hidden.
            var isThere = i < offer?.Groups.Count;
            m_UIBlindBoxItemArray[i].Object.IsActive = isThere;
            if (isThere) m_UIBlindBoxItemArray[i].SetData(offer!.Groups[i], m_IsClientB);
        }
        m_BlindBoxRefreshImg.Color = offer is { AvailableRefreshTimes: > 0 } ? CanRefresh : CanNotRefresh;
        // A new offer can change the price of the selected item without any toggle changing, so
        // the price is read again after the items are filled.
        OnGiftSelected(true);
    }
}
