/*
 * Opens the cue shop with made-up cues, so that it can be viewed without a server. Show fills the
 * tables and the CueManager before it opens the window, because the shop reads them while opening.
 * The gift sample then adds a lobby with three players and opens the window for giving on top.
 */
using DefProto;

namespace Gallery;

public sealed class UIBilliardCueShopSample : Sample
{
    public void ShowOwnedCue() => Show(400004);

    public void ShowCueForSale() => Show(400011);

    public void ShowCueAsGift()
    {
        Show(400004);
        // The first player keeps the default Uid and SlotId of 0, and the other two take seats 1
        // and 2.
        FormTeamDataManager.Instance.SetSCHouseGameUpdate(new SCHouseGameUpdate
        {
            GameData = new HouseGame { SlotNum = 4, BilliardSlotNum = 4 },
            Players =
            {
                new HouseGamePlayer { User = new HouseGameUser { Nickname = "小满" } },
                new HouseGamePlayer { User = new HouseGameUser { Uid = 2, Nickname = "大熊", PhotoUrl = "avatar:300004" }, SlotId = 1 },
                new HouseGamePlayer { User = new HouseGameUser { Uid = 3, Nickname = "豆花", PhotoUrl = "avatar:300003" }, SlotId = 2 },
            },
        });
        UIManager.Instance.ShowSubPopWindow(UIDef.BilliardCueGive, args: 400004);
    }

    private static void Show(int cueId)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        var cues = CueManager.Instance;
        // Puts every cue of the table on sale. The factor 1000 gives the milliseconds that the
        // shop divides by 1000 again, so 86,400 in the table becomes 86,400,000 here.
        cues.UpdateAllCues(
            new SCLogin
            {
                GoodsList = new List
                {
                    Cue =
                    {
                        TableManager.Instance.GetBilliards_CueList()!
                            .Select(row => new Cue { Id = row.ID, Price = row.Price, ValidTime = row.ValidTime * 1000L })
                    }
                }
            });
        // Cue 400004 is owned only when it is the one to show. For 400011 the second owned cue is
        // 400002, so the shop offers 400011 for sale.
        cues.UpdateOwnCues(
            [
                new PlayerProps { Id = 400001, Type = (int)DefProto.Type.Ecue },
                new PlayerProps { Id = cueId == 400004 ? cueId : 400002, Type = (int)DefProto.Type.Ecue }
            ]);
        cues.UpdateCurrentCue(400001);
        UIManager.Instance.OpenPopWindow(UIDef.BilliardCueShop);
        // Comes after opening, because the shop selects the current cue, 400001, when it opens.
        cues.BusyingCueId = cueId;
    }
}
