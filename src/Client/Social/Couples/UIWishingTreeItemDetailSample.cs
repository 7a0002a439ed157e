/*
 * Opens the wishing tree and, above it, the details of wish 4 with a short and a long text. The
 * texts are handed over before the detail window opens.
 */
using DefProto;

namespace Gallery;

public sealed class UIWishingTreeItemDetailSample : Sample
{
    public void ShowWindow()
    {
        // Has to come first, since the detail window closes if wish 4 isn't in the list.
        UIWishingTreeSample.AddWishes();
        UIManager.Instance.OpenPopWindow(UIDef.UIWishingTree);
        ParkDataManager.Instance.UpdateWishingItem(new SCWishTreeContent
        {
            Entry = new WishTree.Types.Entry
            {
                Id = 4,
                PlayerData =
                {
                    new WishTree.Types.PlayerData { Content = "希望明年还能一起看海。" },
                    new WishTree.Types.PlayerData { Content = string.Concat(Enumerable.Repeat("愿所有的晴天都有你。", 6)) }
                },
            },
        });
        UIManager.Instance.ShowSubPopWindow(UIDef.UIWishingDetail, args: 4L);
    }
}
