using DefProto;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Client;

/// <summary>What the windows that offer gifts during and after a match have in common.</summary>
internal static class BilliardOffers
{
    private const float ShortTime = 0.5f;
    private const float ResultTime = 2;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    /// <summary>Who gets the gifts: the other of two, the teammate of four.</summary>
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

    /// <summary>Says for what an offer is made; hidden when it is an ordinary one.</summary>
    /// <returns>The occasion as it is reported.</returns>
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

    /// <summary>Gives a gift, unless the player can't.</summary>
    /// <param name="end">Runs when the gift is given, or refused.</param>
    /// <returns>False when the player stays where they are.</returns>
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
