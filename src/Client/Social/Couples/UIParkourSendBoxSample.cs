/*
 * Opens the lucky bag window in the gallery in its main states. Open stores an invented couple and
 * bag state in the shared managers before it opens the window, because the window reads them as it
 * opens. The samples differ in points, bag counts and whether players are added first.
 */
using DefProto;
using Box = DefProto.SCBlindboxDetail.Types.Box;

namespace Gallery;

public sealed class UIParkourSendBoxSample : Sample
{
    public void ShowWithoutPartner()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox);
    }

    public void ShowWithAbsentPartner()
    {
        TableManager.Instance.LoadTables();
        // No players are added here, unlike in the samples below, so the partner has nobody to
        // appear as in the scene.
        Open(42, 0, 0);
    }

    public void ShowHalfFullBag()
    {
        Crowd.AddPlayers(2);
        Open(42, 0, 0);
    }

    public void ShowFullBag()
    {
        Crowd.AddPlayers(2);
        // Full points and one bag of the player's own lead to the gift choice.
        Open(100, 1, 1);
    }

    public void ShowWaitingForPartner()
    {
        Crowd.AddPlayers(2);
        // The player's own bag is gone while the partner still has one, which leads to CPNotSend.
        Open(100, 0, 1);
    }

    private static void Open(int points, int ownBags, int partnerBags)
    {
        DataManager.Instance.uid = 9;
        // The uids 9 and 1 must match the keys in BoxAmount and BoxDetail below, or the window
        // finds neither counts nor gifts.
        DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = 1, CpAccount = "star", CpName = "星星", CpAvatar = 300001 });
        // DiscountPrice is Discount percent of Price, rounded down: 70 percent of 131 is 91.7, so
        // 91.
        BlindBoxDataManager.Instance.SetBlindboxState(new SCBlindboxState
        {
            CurPoint = points,
            MaxPoint = 100,
            BoxAmount = { { 9, ownBags }, { 1, partnerBags } },
            BoxDetail =
            {
                {
                    9, new SCBlindboxDetail
                    {
                        AvailableRefreshTimes = 2,
                        Groups =
                        {
                            new Box { GiftId = 100012, Price = 131, DiscountPrice = 91, Discount = 70 },
                            new Box { GiftId = 100016, Price = 520, DiscountPrice = 442, Discount = 85 },
                            new Box { GiftId = 100022, Price = 5200, DiscountPrice = 4680, Discount = 90 },
                        },
                    }
                },
            },
        });
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox);
    }
}
