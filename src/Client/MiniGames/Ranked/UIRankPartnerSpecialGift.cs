/*
 * Shows one selectable copy of the item template for each paid gift in the Arg that opened the
 * window, and buys the chosen one for the teammate. OnOpened builds the copies and reports the
 * appearance. OnClickSendGift reads the choice back from the copies, checks the coins and sends
 * the request. The success reply sets sendSuccess and closes the window, and OnClosed uses that
 * flag to decide whether to report a "close" click. Without an Arg nothing is built or tracked,
 * and sending only shows the failure text.
 */
using DefProto;

namespace Client;

/// <summary>Offers discounted gifts for the player's teammate, as a reward for a new grade.</summary>
public sealed class UIRankPartnerSpecialGift : UISubPopWindow
{
    public UIRankPartnerSpecialGiftItem GiftItemTemplate;
    public Text TitleText;

    private readonly List<UIRankPartnerSpecialGiftItem> giftItems = [];
    private Arg? arg;
    private bool sendSuccess;

    /// <summary>Reports for usage statistics that a gift window has appeared, or that the player has clicked a button in it.</summary>
    /// <param name="button">The clicked button, or null if the window has just appeared.</param>
    public static void Track(string eventName, Qualifying.Types.PartnerReward reward, string giftKind, int gradeId, string? button)
    {
        var fields = new Dictionary<string, string>
        {
            ["target_user_id"] = reward.PartnerAccount, ["gift_type"] = giftKind, ["rank"] = $"{gradeId}"
        };
        if (button is not null) fields["click_button"] = button;
        TrackPointManager.TrackPoint(eventName, fields);
    }

    public override void OnOpened(object? opened)
    {
        base.OnOpened(opened);
        var template = GiftItemTemplate.Object;
        // The template serves only as a source for copies, so it stays hidden, and each copy is
        // switched on separately below.
        template.IsActive = false;
        arg = opened as Arg;
        if (arg is null) return;
        TitleText.Value = FormTeamDataManager.Instance.GetDanStr(arg.CurrentDan) + "特殊礼物";
        foreach (var gift in arg.PartnerReward.PaidGifts)
        {
            var copy = template.CopyTo(template.Parent);
            copy.IsActive = true;
            giftItems.Add(copy.Get<UIRankPartnerSpecialGiftItem>()!);
            giftItems[^1].Setup(gift);
        }
        // Preselects the middle gift by integer division: index 1 of 3 gifts, index 2 of 4. The
        // count check keeps an empty list from being indexed.
        if (giftItems.Count > 0) giftItems[giftItems.Count / 2].SelectToggle.IsOn = true;
        Track(TrackPointManager.EVENT_PARTNER_RANK_REWARD_POP, arg.PartnerReward, "paid", arg.CurrentDan, null);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        if (arg is not null && !sendSuccess)
            Track(TrackPointManager.EVENT_PARTNER_RANK_REWARD_POP_CLICK, arg.PartnerReward, "paid", arg.CurrentDan, "close");
    }

    public void OnClickClose() => Close();

    public void OnClickSendGift()
    {
        if (arg is not { PartnerReward: { } reward })
        {
            Util.ShowFlyText("赠送失败");
            return;
        }
        if (giftItems.Find(item => item.IsSelected)?.GiftArg is not { } gift)
        {
            Util.ShowFlyText("请选择礼物");
            return;
        }
        // A true result ends the click here, before anything is sent to the server.
        if (RechargeManager.Instance.CheckCoinAndrRecharge(gift.Price, "RankPartnerSpecialGift")) return;
        GameService.Instance.SendQualifyingGiftToPartner(new CSQualifyingSendGift
        {
            TargetUid = reward.PartnerUid,
            TargetAccount = reward.PartnerAccount,
            Dan = arg.CurrentDan,
            GiftId = gift.Id,
            GiftCount = reward.Count,
            QualifyingId = FormTeamDataManager.Instance.QualifyingId,
            Discount = gift.Discount,
            GameRoomId = HostAppInfo.Instance.GameRoomId,
        }, _ =>
        {
            Util.ShowFlyText("成功赠送礼物给搭子");
            Track(TrackPointManager.EVENT_PARTNER_RANK_REWARD_POP_CLICK, reward, "paid", arg.CurrentDan, "send");
            // Must be set before Close, because OnClosed would otherwise report "close" for a
            // window that ended with a sent gift.
            sendSuccess = true;
            if (IsAlive) Close();
        }, (_, _) => Util.ShowFlyText("赠送失败"));
    }

    public sealed record Arg(Qualifying.Types.PartnerReward PartnerReward, int CurrentDan);
}
