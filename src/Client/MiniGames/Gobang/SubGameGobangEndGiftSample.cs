/*
 * Opens the gobang result window with hand-made data, as a win or as a loss, without starting a
 * game.
 */
using DefProto;
using Result = DefProto.Gobang.Types.Player.Types.Result;

namespace Gallery;

public sealed class SubGameGobangEndGiftSample : Sample
{
    public void Won() => Show(Result.Rwin, discount: 100);

    public void Lost() => Show(Result.Rlost, discount: 85);

    /// <summary>
    /// The discount is a percentage of the price to pay, in whole numbers: 85 gives 52 * 85 / 100 =
    /// 44, and 100 keeps 52.
    /// </summary>
    private static void Show(Result result, int discount)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        // The entry with key 0 has no Uid, so it counts as the local player only while
        // DataManager's uid is 0.
        UIManager.Instance.OpenPopWindow(UIDef.SubGameGobangEndGiftUI, args: new SCGobangInfoPush
        {
            Players =
            {
                [0] = new()
                {
                    Result = result,
                    NormalGift = new GiftGoods { Id = 100002, Price = 5, Discount = 100 },
                    SpecialGift = new GiftGoods
                    {
                        Id = 100005, OriginalPrice = 52, Price = 52 * discount / 100, Discount = discount, IsSpecial = true
                    },
                },
                [2] = new() { Uid = 2, Nickname = "大熊", PhotoUrl = "avatar:300004" },
            },
        });
    }
}
