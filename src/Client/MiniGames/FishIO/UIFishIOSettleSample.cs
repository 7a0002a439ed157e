/*
 * Shows the result windows and the gift offer with invented teams. Won and Lost differ only in the
 * prefab that they pass to Open, which loads the tables, opens the window and copies its row
 * template four times. ShowGiftOffer calls Won first, so that the offer has a result behind it.
 */
using DefProto;

namespace Gallery;

public sealed class UIFishIOSettleSample : Sample
{
    private static readonly string[] Names = ["小满", "大熊", "糖糖", "老船长", "青柠", "乐乐", "云朵", "阿舟"];

    public void Won() => Open(UIDef.SubGameFishIOSettleWin);

    public void Lost() => Open(UIDef.SubGameFishIOSettleLose);

    public void ShowGiftOffer()
    {
        Won();
        UIManager.Instance.ShowSubPopWindow(UIDef.SubGameFishIOGiftPop, args: new UIFishIOGift.Arg
        {
            // Use the player's own uid, because the window closes if the recipient of the gift isn't online.
            playerInfo = new FishIO.Types.Player { Uid = DataManager.Instance.uid, Nickname = "大熊", PhotoUrl = "avatar:300004" },
            giftInfo = new GiftGoods { Id = 100091, OriginalPrice = 99, Price = 79, Discount = 80 },
        });
    }

    private static void Open(string windowPath)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(windowPath, window =>
        {
            var template = ((UIFishIOSettle)window).RankItemPrefab.Object;
            for (var team = 0; team < 4; team++)
            {
                var row = template.CopyTo(template.Parent);
                row.IsActive = true;
                var item = row.Get<UIFishIOSettleRankItem>()!;
                // The scores are 41, 30, 19 and 8. PlayerIds stays empty, so SetRankItem fills in
                // no players and the next loop does.
                item.SetRankItem(team, new FishIO.Types.Rank { TeamId = team, Score = 41 - team * 11 });
                // Team 1, for example, gets avatars 300003 and 300004 and the names at 2 and 3.
                for (var i = 0; i < 2; i++) item.Players[i].SetData($"avatar:{300001 + team * 2 + i}", Names[team * 2 + i]);
            }
        });
    }
}
