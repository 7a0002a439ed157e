/*
 * Fills two gift items from the finish data in ParkourDataManager and sends the selected one to
 * the teammate. The items hold their own id, price and toggle, and call back here to move the
 * selection when a player picks a gift that isn't available. OnClickSend then reads whichever
 * toggle is on.
 */
namespace Client;

/// <summary>A window in which the player can buy a gift for their teammate after a parkour race.</summary>
public sealed class UIParkourEndGift : UIPopWindow<UIParkourEndGift.UIParkourEndGiftData>
{
    public Image m_PlayerIcon;
    public Text m_NameTxt;

    /// <summary>The ordinary gift, and a special one for teams that have finished quickly.</summary>
    public UIParkourEndGiftItem[] m_GiftItemArray = [];

    private UIParkourEndGiftData? m_GiftData;

    /// <summary>
    /// Looked up at each use, so OnClickSend notices if the teammate has changed since the window
    /// opened.
    /// </summary>
    private static long TeammateUid => MatchGroupController.Instance.GetOtherPlayerId();

    public static void ShowUIParkourEndGift(Action? onClosed, Action<UIPopWindow>? onLoad) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourEndGift, onLoad, new UIParkourEndGiftData { CloseAction = onClosed });

    protected override void OnOpened(UIParkourEndGiftData? arg)
    {
        m_GiftData = arg;
        GameService.Instance.RefreshAllMoney(0, 0, 0, "ParkourEndGift_Open", 0);
        if (GameManager.Instance.GetPlayer(TeammateUid) is { } mate)
        {
            m_NameTxt.Value = mate.playerData.nick_name;
            Util.ShowHeadPic(m_PlayerIcon, mate.playerData.avatar);
        }
        var offer = ParkourDataManager.Instance.ParkourFinishData;
        // Without finish data the items keep GiftId 0, which OnClickSend refuses.
        if (offer is not null && m_GiftItemArray.Length == 2)
        {
            m_GiftItemArray[0].SetData(offer.NormalGiftId, offer.NormalGiftPrice, false, false);
            m_GiftItemArray[1].SetData(offer.LimitGiftId, offer.LimitGiftPrice, true, offer.CanLimitGift);
        }
        OnToggleValueChanged();
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "parkour_end_gift"), ("param1", offer is { CanLimitGift: true } ? "1" : "0"),
            ("param2", ParkourDataManager.Instance.GameID));
    }

    public override void OnClosed()
    {
        base.OnClosed();
        // Runs here and not in the button handlers, so that sending and cancelling both reach the
        // caller's callback.
        m_GiftData?.CloseAction?.Invoke();
    }

    /// <summary>Selects the ordinary gift, which is always available.</summary>
    public void OnToggleValueChanged() => m_GiftItemArray.FirstOrDefault()?.SetToggleValue(true);

    public void OnClickSend()
    {
        // Covers two cases with one message: no toggle is on, or the selected item never got a
        // gift id.
        if (m_GiftItemArray.FirstOrDefault(item => item.ToggleIsOn()) is not { GiftId: > 0 } gift)
        {
            Util.ShowFlyText("请选择礼物");
            return;
        }
        // An id of 0 means that there is no teammate to receive the gift, so the window closes
        // after the message. If the purchase isn't started, the window stays open and the player
        // can choose again.
        if (TeammateUid == 0) Util.ShowFlyText("您的队友已不在线，无法赠送礼物");
        else if (!RebornController.TryBuyGiftForTeammate(
            gift.GiftId, gift.Price, TeammateUid, "ParkourEndGift", () => ParkourDataManager.Instance.SetGiftObjState(false)))
            return;
        Close();
    }

    public void OnClickClose() => Close();

    public sealed class UIParkourEndGiftData
    {
        public Action? CloseAction;
    }
}
