using DefProto;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Client;

/// <summary>Helper methods for the windows that offer gifts during and after a billiards match.</summary>
internal static class BilliardOffers
{
    private const float HintTime = 0.5f;
    private const float FailureTime = 2;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    /// <summary>Returns the player who can receive gifts: the opponent in a match of two, the teammate in a match of four.</summary>
    public static long FindGiftReceiverUid() =>
        Game is not { LeftTeam: { } own, RightTeam: { } other } ? 0
            : own.PlayerUids.Count == 1 ? other.PlayerUids.FirstOrDefault()
            : own.TeammateUid;

    public static void ShowReceiver(long receiverUid, Text nameText, Image portrait)
    {
        if (Game?.GetPlayerInfo(receiverUid) is not { } player) return;
        nameText.Value = player.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(portrait, player.PhotoUrl);
    }

    /// <summary>Shows which achievement has earned a special gift. The label stays hidden for ordinary gifts.</summary>
    /// <returns>The achievement's number in usage statistics.</returns>
    public static string ShowAchievement(Text label, int giftType)
    {
        var (name, number) = (GiftType)giftType switch
        {
            GiftType.OneShotWin => ("一杆清台", "3"),
            GiftType.PentaHit => ("五连击", "2"),
            GiftType.TripleHit => ("三连击", "1"),
            _ => ("", "0"),
        };
        label.Object.IsActive = name.Length > 0;
        label.Value = $"限时出现{name}特别礼物！";
        return number;
    }

    public static void ShowPrice(BilliardsGift gift, SceneObject[] discountMarkers, Text originalPrice, Text currentPrice, Text discount)
    {
        foreach (var marker in discountMarkers) marker.IsActive = gift.Discount != 100;
        currentPrice.Value = $"{gift.DiscountPrice}金币";
        originalPrice.Value = $"{gift.OriginPrice}金币";
        discount.Value = Util.GetDiscountStr(gift.Discount);
    }

    /// <summary>Buys a gift for another player, or shows a message if that fails. Returns whether the purchase was started.</summary>
    /// <param name="onFinished">Runs after the gift has been given or refused.</param>
    public static bool BuyGift(BilliardsGift? gift, long receiverUid, string source, string defaultError, Action? onFinished = null)
    {
        if (Game is { } game && !game.IsPlayerOnline(receiverUid))
        {
            Util.ShowFlyText("目标玩家不在线，赠送失败", HintTime);
            return false;
        }
        if (gift is null)
        {
            Util.ShowFlyText("请选择礼物", HintTime);
            return false;
        }
        var goods = new GiftGoods { Id = gift.GiftId, Price = (int)gift.DiscountPrice, OriginalPrice = (int)gift.OriginPrice };
        return SubGameGifts.TryBuyGift(goods, receiverUid, source, onFinished, code =>
        {
            Util.ShowFlyText(SubGameGifts.GetFailureText(code, defaultError), FailureTime);
            onFinished?.Invoke();
        });
    }

    public static void TrackWindowOpened(string window, string achievement, string? matchResult = null)
    {
        var fields = new Dictionary<string, string>
        {
            ["ui_name"] = window, ["param1"] = achievement, ["param2"] = FormTeamDataManager.Instance.GameUid.ToString()
        };
        if (matchResult is not null) fields["param3"] = matchResult;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, fields);
    }
}
