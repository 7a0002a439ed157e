/*
 * Presents the cues in a strip and offers the actions that fit the one in front. Opening it
 * selects the cue in use, registers the listeners, sizes the strip and creates the CueShopView.
 * From then on, events change currentViewCudId or report new data, and ShowCurrentView redraws the
 * buttons and texts from that ID and the CueManager. The click handlers act on the same ID, so the
 * selection must be set before a redraw.
 */
namespace Client;

/// <summary>The shop where players buy cues for billiards, give them to others, and choose which one to use.</summary>
public sealed class UIBilliardCueShop : UIPopWindow
{
    private const float HintTime = 1;

    public SceneObject buyBtn;
    public SceneObject useBtn;
    public SceneObject usingText;
    public Text msgTimeText;
    public Text msgPriceText;

    /// <summary>The number of coins that the player has.</summary>
    public Text purse;
    public Picture view;
    public SnapStrip strip;

    private CueShopView? cueShopView;

    /// <summary>The ID of the cue in front, to which the shop's buttons apply.</summary>
    [NotASetting]
    public int currentViewCudId { get; private set; }

    private static CueManager Cues => CueManager.Instance;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        GameService.Instance.RefreshAllMoney(0, 0, 0, "UIBilliardCueShop_Open", 0);
        PlatformCompatManager.Instance.gameRoomManager.ShowAppView(false);
        currentViewCudId = Cues.CurrentSelfCueId;
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
        ShowCoins();
        EventDispatcher.Instance.AddListener<int>(EventType.BilliardTeamCueShopCurrentView, ShowCurrentView);
        EventDispatcher.Instance.AddListener(EventType.BilliardTeamUpdateOwnCues, ShowCurrentView);
        EventDispatcher.Instance.AddListener<int>(EventType.BilliardTeamCurrentUsingCue, OnUsedCueChanged);
        // The union also counts owned cues that are not for sale, and counts a cue that is both
        // owned and for sale once.
        var count = Cues.AllCues.Keys.Union(Cues.OwnCues.Keys).Count();
        // The layout must be current before the next line reads a width from it.
        Get<UIRect>()!.UpdateLayoutNow();
        var room = strip.scroll.Content.Parent!.Width;
        // The second argument is a multiple of the available width: 1 for at most one cue, 2 for
        // two to five cues, and 0.35 for each cue after the first from six on. Six cues give 5 *
        // 0.35 = 1.75, and eleven give 3.5.
        strip.SetItems(count, room * (count <= 1 ? 1 : count >= 6 ? (count - 1) * 1.4f * 0.25f : 2));
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "billiards_cue_shop"));
        cueShopView = CueShopView.Create(this);
        ShowCurrentView();
    }

    public override void OnClosed()
    {
        Util.DestroySceneObject(cueShopView);
        base.OnClosed();
    }

    public void SetViewTexture(CameraPicture picture) => view.Source = picture;

    public void OnClickBuy() => Cues.BuyCue(currentViewCudId);

    public void OnClickUse()
    {
        // Asks for a change only if the cue is owned and not in use yet, the same condition under
        // which useBtn is visible.
        if (Cues.FindOwnCue(currentViewCudId) is not null && currentViewCudId != Cues.CurrentSelfCueId) Cues.UseCue(currentViewCudId);
    }

    public void OnClickGive()
    {
        // With fewer than two players there is nobody else to receive a cue. The default cue is
        // refused next, and otherwise the selected ID is passed on to the window for giving.
        if (FormTeamDataManager.Instance.GetPlayerCount() < 2) ToastTextQueue.ToastText("没有可赠送的玩家", HintTime);
        else if (currentViewCudId == CueManager.DefaultCueId) ToastTextQueue.ToastText("不能赠送默认球杆哦", HintTime);
        else UIManager.Instance.ShowSubPopWindow(UIDef.BilliardCueGive, args: currentViewCudId);
    }

    /// <summary>Updates the remaining time of the selected cue, which may expire while the shop is open.</summary>
    protected override void OnFrame()
    {
        // The label is active only while the selected cue is owned, so other cues cost no redraw
        // per frame. Once FindOwnCue no longer returns the cue, the redraw hides the label and
        // these updates stop.
        if (msgTimeText.Object.IsActive) ShowCurrentView();
    }

    private void ShowCurrentView(int cueId)
    {
        currentViewCudId = cueId;
        ShowCurrentView();
    }

    private void ShowCoins() => purse.Value = $"{DataManager.Instance.goldCoin + DataManager.Instance.giftCoin}";

    /// <summary>
    /// The argument is ignored, because the redraw reads the cue in use from the CueManager.
    /// </summary>
    private void OnUsedCueChanged(int previousCueId) => ShowCurrentView();

    private void ShowCurrentView()
    {
        var own = Cues.FindOwnCue(currentViewCudId);
        var isOwned = own is not null;
        var isUsed = isOwned && currentViewCudId == Cues.CurrentSelfCueId;
        Cues.AllCues.TryGetValue(currentViewCudId, out var sold);
        // At most one of these three is visible: in use, owned but not in use, or for sale and not
        // owned. A cue that is neither owned nor for sale shows none of them.
        usingText.IsActive = isUsed;
        useBtn.IsActive = isOwned && !isUsed;
        buyBtn.IsActive = !isOwned && sold is not null;
        msgTimeText.Object.IsActive = isOwned;
        if (isOwned)
        {
            // A deadline of 0 marks a permanent cue. Other deadlines are server times in
            // milliseconds, so one that is 90,500 ms ahead is formatted as 90 seconds.
            msgTimeText.Value = own!.Deadline == 0
                ? "永久"
                : "剩余" + Util.GetTimeFormatWordString((int)((own.Deadline - TimeUtil.GetServerTimeStampToMilliseconds()) / 1000));
        }
        // The price depends only on the offer, so it also appears for a cue that the player
        // already owns. A price or a duration of 0 hides it.
        msgPriceText.Object.IsActive = sold is { ValidTime: > 0, Price: > 0 };
        msgPriceText.Value = sold is null ? "" : $"{sold.Price}金币/{Util.GetTimeFormatWordString((int)(sold.ValidTime / 1000))}";
    }
}
