/*
 * Looks up a wish by the id in the argument and shows its names at once. Texts that are already
 * loaded appear immediately; otherwise the server is asked for them, and the
 * WishingItemContentUpdate event fills them in. The window closes if the wish can't be found,
 * either on opening or after the list has changed.
 */
namespace Client;

/// <summary>Shows the texts of the two wishes that a couple has made.</summary>
public sealed class UIWishingTreeItemDetail : UISubPopWindow
{
    public Text Name1;
    public Text Name2;
    public Text Content1;
    public Text Content2;

    private WishingItemData? WishingData;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        EventDispatcher.Instance.AddListener(EventType.WishingItemContentUpdate, UpdateContent);
        EventDispatcher.Instance.AddListener(EventType.WishingListUpdate, CloseIfHidden);
        WishingData = arg is long id ? ParkDataManager.Instance.GetWishingDataById(id) : null;
        if (WishingData is not { } wish)
        {
            Close();
            return;
        }
        (Name1.Value, Name2.Value) = (wish.Name1, wish.Name2);
        // Keeps old texts from showing while the new ones are loading.
        Content1.Value = Content2.Value = "";
        if (wish.HasDetail) UpdateContent();
        else GameService.Instance.QueryWishTreeItemContent(wish.Id);
    }

    public void OnClickFirst() => OpenCard(WishingData?.Uid1 ?? 0, Name1.Value);

    public void OnClickSecond() => OpenCard(WishingData?.Uid2 ?? 0, Name2.Value);

    public void UpdateContent()
    {
        // Reads the object that was found on opening, so new texts have to be written into that
        // same object. The event doesn't say which wish it is for, hence the check of HasDetail.
        if (WishingData is { HasDetail: true } wish) (Content1.Value, Content2.Value) = (wish.Content1, wish.Content2);
    }

    private void CloseIfHidden()
    {
        if (WishingData is { } wish && ParkDataManager.Instance.GetWishingDataById(wish.Id) is null) Close();
    }

    /// <summary>Opens the card of a wish's author, so that the owner can block them even if they left long ago.</summary>
    private static void OpenCard(long uid, string name)
    {
        if (uid != DataManager.Instance.uid)
            UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: new PlayerData { uid = uid, nick_name = name });
    }
}
