namespace Client;

/// <summary>A row in the debug window for gifts. It stands for a gift or a player.</summary>
public sealed class UIDebugGiftItem : Component
{
    public Image img;
    public Text txt;
    public Toggle SelectToggle;

    /// <summary>The id of the gift, or the uid of the player.</summary>
    [NotASetting]
    public long id { get; private set; }

    public bool IsSelected => SelectToggle.IsOn;

    public UIDebugGiftItem AddRow(long giftIdOrUid, string label)
    {
        var copy = Object.CopyTo(Object.Parent);
        copy.IsActive = true;
        var item = copy.Get<UIDebugGiftItem>()!;
        item.id = giftIdOrUid;
        item.txt.Value = label;
        item.SelectToggle.IsOn = false;
        return item;
    }
}
