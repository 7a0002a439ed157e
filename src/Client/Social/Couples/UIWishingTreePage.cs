/*
 * Fills a page with its share of the wishes and hides the items that are left over.
 */
namespace Client;

/// <summary>A page in the list of all wishes.</summary>
public sealed class UIWishingTreePage : Component
{
    public UIWishingTreeItem[] Items;

    public void Setup(int pageIndex)
    {
        for (var i = 0; i < Items.Length; i++)
        {
            // With six items, item 2 on page 1 shows wish 1 * 6 + 2 = 8.
            var index = pageIndex * Items.Length + i;
            var isThere = index < ParkDataManager.Instance.WishingItemIDs.Count;
            Items[i].Object.IsActive = isThere;
            if (isThere) Items[i].Setup(index);
        }
    }
}
