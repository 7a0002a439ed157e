/*
 * Takes a wish from one partner and then waits for the other. OnConfirmClick checks coins and text
 * and sends the wish, and success locks the input. The window closes through the TakeWishingFinish
 * event, through TakeWishingBreak when the other player quits, or through QuitWishing when this
 * player does. Inviter and Price are read from the shared park data on each use, and decide who
 * pays and whether leaving needs a confirmation.
 */
namespace Client;

/// <summary>The window in which the player writes a wish. Their partner writes one at the same time.</summary>
public sealed class UITakeWishing : UIPopWindow
{
    public InputField ContentInput;
    public Text TextCount;
    public Button BtnGo;
    public SceneObject WaitTextGo;

    private int MaxTextCount;

    /// <summary>
    /// Gives 0 when there is no wishing state, so Price is then 0 for a player with a real uid.
    /// </summary>
    private static long Inviter => ParkDataManager.Instance.WishingState?.InviterUid ?? 0;

    /// <summary>The price of the wish in coins, or 0 if the partner pays for it.</summary>
    private static int Price => Inviter == DataManager.Instance.uid ? ParkDataManager.Instance.GetCurrentTakeWishingPrice() : 0;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        EventDispatcher.Instance.AddListener(EventType.TakeWishingFinish, OnFinishWishing);
        EventDispatcher.Instance.AddListener(EventType.TakeWishingBreak, OnBreakWishing);
        ContentInput.Changed.Add(OnValueChange);
        // Must be read before the first count is shown, or the text would say "0/0".
        MaxTextCount = ContentInput.MostLetters;
        UpdateTextCountShow(0);
        SetWaitingForPartner(false);
        Track(TrackPointManager.EVENT_UI_POP, "wish_announce");
    }

    /// <summary>
    /// Sends the standard close button through the same cancellation as OnCloseClick, so the
    /// partner isn't left waiting.
    /// </summary>
    public override void OnBtnClose() => OnCloseClick();

    public void UpdateTextCountShow(int count) => TextCount.Value = $"{count}/{MaxTextCount}";

    public void OnValueChange(string text) => UpdateTextCountShow(text.Length);

    public void OnConfirmClick()
    {
        // The invitee passes through the same check with a price of 0.
        if (RechargeManager.Instance.CheckCoinAndrRecharge(Price, "take_wishing")) return;
        // Trimmed first, so a wish of spaces alone counts as empty and isn't sent.
        var wish = ContentInput.Value.Trim();
        if (wish.Length == 0)
        {
            Util.ShowFlyText("请输入许愿内容");
            return;
        }
        Track(TrackPointManager.EVENT_UI_CLICK, "wish_confirm", wish);
        GameService.Instance.ConfirmTakeWishingContent(
            wish,
            _ =>
            {
                if (IsAlive) SetWaitingForPartner(true);
            },
            (code, _) =>
            {
                // Only this code has a message. After any failure the input stays open, so the
                // player can change the wish and confirm again.
                if (code == "OBE-019") Util.ShowFlyText("许愿文本包含违禁词语");
            });
    }

    /// <summary>Cancels the wish for both partners. Asks for confirmation first, unless the invitee hasn't written anything yet.</summary>
    public void OnCloseClick()
    {
        // Looks at the untrimmed text, so even a single space brings up the confirmation.
        if (Inviter != DataManager.Instance.uid && ContentInput.Value.Length == 0) QuitWishing();
        else LeaveConfirmation.AskToLeave(this, "现在离开，你们两人的许愿就取消了。", QuitWishing);
    }

    public void OnFinishWishing() => Close();

    public void OnBreakWishing()
    {
        Util.ShowFlyText("对方玩家退出许愿");
        Close();
    }

    /// <summary>
    /// The window closes only once the callback runs, not at the click.
    /// </summary>
    private void QuitWishing() => GameService.Instance.QuitTakeWishing(_ =>
    {
        if (IsAlive) Close();
    });

    private static void Track(string kind, string name, string? wish = null)
    {
        var report = new Dictionary<string, string>
        {
            ["ui_name"] = name,
            ["param1"] = Inviter.ToString(),
            ["param2"] = Price.ToString(),
        };
        // The key is added only for a confirmed wish, so the report on opening has no param3.
        if (wish is not null) report["param3"] = wish;
        TrackPointManager.TrackPoint(kind, report);
    }

    private void SetWaitingForPartner(bool isWaiting)
    {
        // The chained assignment hides the button and locks the input together, so a wish can't be
        // changed or sent twice while waiting.
        BtnGo.Object.IsActive = ContentInput.IsInteractable = !isWaiting;
        WaitTextGo.IsActive = isWaiting;
    }
}
