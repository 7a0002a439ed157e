using DefProto;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Client;

/// <summary>Shared code of the windows that offer gifts during and after a billiards match.</summary>
internal static class BilliardOffers
{
    private const float ShortTime = 0.5f;
    private const float ResultTime = 2;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    /// <summary>Returns the player who can receive gifts: the opponent in a match of two, the teammate in a match of four.</summary>
    public static long FindTarget() =>
        Game is not { LeftTeam: { } own, RightTeam: { } other } ? 0
            : own.PlayerUids.Count == 1 ? other.PlayerUids.FirstOrDefault()
            : own.TeammateUid;

    public static void ShowTarget(long uid, Text name, Image head)
    {
        if (Game?.GetPlayerInfo(uid) is not { } player) return;
        name.Value = player.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(head, player.PhotoUrl);
    }

    /// <summary>Shows which achievement has earned a special offer. The text is hidden for ordinary offers.</summary>
    /// <returns>The number of the achievement in usage reports.</returns>
    public static string ShowOccasion(Text tip, int type)
    {
        var (name, number) = (GiftType)type switch
        {
            GiftType.OneShotWin => ("一杆清台", "3"),
            GiftType.PentaHit => ("五连击", "2"),
            GiftType.TripleHit => ("三连击", "1"),
            _ => ("", "0"),
        };
        tip.Object.IsActive = name.Length > 0;
        tip.Value = $"限时出现{name}特别礼物！";
        return number;
    }

    public static void ShowPrice(BilliardsGift gift, SceneObject[] discounts, Text before, Text now, Text discount)
    {
        foreach (var marker in discounts) marker.IsActive = gift.Discount != 100;
        now.Value = $"{gift.DiscountPrice}金币";
        before.Value = $"{gift.OriginPrice}金币";
        discount.Value = Util.GetDiscountStr(gift.Discount);
    }

    /// <summary>Buys a gift for another player, and shows a message if that fails.</summary>
    /// <param name="end">Runs after the gift has been given or refused.</param>
    /// <returns>False if no purchase was started.</returns>
    public static bool Send(BilliardsGift? gift, long target, string source, string failure, Action? end = null)
    {
        if (Game is { } game && !game.IsPlayerOnline(target))
        {
            Util.ShowFlyText("目标玩家不在线，赠送失败", ShortTime);
            return false;
        }
        if (gift is null)
        {
            Util.ShowFlyText("请选择礼物", ShortTime);
            return false;
        }
        var goods = new GiftGoods { Id = gift.GiftId, Price = (int)gift.DiscountPrice, OriginalPrice = (int)gift.OriginPrice };
        return SubGameGifts.Give(goods, target, source, end, code =>
        {
            Util.ShowFlyText(SubGameGifts.FailureOf(code, failure), ResultTime);
            end?.Invoke();
        });
    }

    public static void TrackPop(string window, string occasion, string? result = null)
    {
        var fields = new Dictionary<string, string>
        {
            ["ui_name"] = window, ["param1"] = occasion, ["param2"] = FormTeamDataManager.Instance.GameUid.ToString()
        };
        if (result is not null) fields["param3"] = result;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, fields);
    }
}
