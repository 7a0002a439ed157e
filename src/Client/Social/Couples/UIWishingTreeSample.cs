/*
 * Opens the wishing tree, either without adding wishes or with made-up ones, which AddWishes hands
 * to ParkDataManager as a server message. UIWishingTreeItemDetailSample uses the same wishes.
 */
using DefProto;

namespace Gallery;

public sealed class UIWishingTreeSample : Sample
{
    private const long Day = 86_400_000;

    public void ShowWithoutWishes() => UIManager.Instance.OpenPopWindow(UIDef.UIWishingTree);

    public void ShowWishes()
    {
        AddWishes();
        UIManager.Instance.OpenPopWindow(UIDef.UIWishingTree);
    }

    internal static void AddWishes()
    {
        Crowd.AddPlayers();
        // Makes the wishes with i = 1, 5 and 9 the player's own, so that highlighted entries can
        // be seen too.
        DataManager.Instance.uid = 1;
        string[] names = ["星星", "小岛", "棉花糖", "爱看日落的猫咪船长和他的小伙伴们", "阿橘", "Momo", "晚风", "老船长"];
        var list = new SCWishTreeList();
        // 13 wishes fill two pages of six and leave one for a third.
        for (var i = 0; i < 13; i++)
        {
            list.SimpleEntries.Add(new WishTree.Types.Entry
            {
                Id = i + 1,
                Date = 1_780_000_000_000 - i * Day,
                PlayerData =
                {
                    new WishTree.Types.PlayerData { Id = i % 4, Name = names[i % 8] },
                    new WishTree.Types.PlayerData { Id = 9, Name = names[(i + 3) % 8] }
                },
            });
        }
        ParkDataManager.Instance.UpdateWishingList(list);
    }
}
