/*
 * Fills an entry of the wish list by its index and opens the wish's details on a click.
 * UIWishingTreePage calls Setup again whenever it is filled, so the highlight and all colours are
 * set anew each time, and OnClick uses the wish that Setup found last.
 */
namespace Client;

/// <summary>A couple's names and the date of their wish, in the list of all wishes. The player's own wish is highlighted.</summary>
public sealed class UIWishingTreeItem : Component
{
    public SceneObject SlefItemBgGo;
    public Text Name1;
    public Text Name2;
    public Text Date;
    public Image SelfBaseBG;
    public Text[] NeedChangeColorTexts;
    public Color[] NormalBgColors;
    public Color[] NormalTextColors;
    public Color SelfBgColor;
    public Color SelfTextColor;

    private WishingItemData? WishingData;

    public void Setup(int wishIndex)
    {
        WishingData = ParkDataManager.Instance.GetWishingDataByIndex(wishIndex);
        if (WishingData is { } wish)
        {
            (Name1.Value, Name2.Value) = (wish.Name1, wish.Name2);
            Date.Value = World.Time.ToLocal(DateTimeOffset.FromUnixTimeMilliseconds(wish.Timestamp)).ToString("yyyy/MM/dd");
        }
        var isOwn = WishingData is { } own && (own.Uid1 == DataManager.Instance.uid || own.Uid2 == DataManager.Instance.uid);
        SlefItemBgGo.IsActive = isOwn;
        // The colours repeat along the list: with three of them, wish 4 gets colour 4 % 3 = 1. The
        // array needs at least one entry, or the remainder would divide by zero.
        SelfBaseBG.Color = isOwn ? SelfBgColor : NormalBgColors[wishIndex % NormalBgColors.Length];
        foreach (var text in NeedChangeColorTexts)
            text.Color = isOwn ? SelfTextColor : NormalTextColors[wishIndex % NormalTextColors.Length];
    }

    public void OnClick()
    {
        if (WishingData is not { } wish) return;
        // Pass the id as a long, because the detail window looks up the wish only for that type.
        UIManager.Instance.ShowSubPopWindow(UIDef.UIWishingDetail, args: wish.Id);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "wish_view"));
    }
}
