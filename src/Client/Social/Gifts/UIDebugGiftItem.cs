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

    public UIDebugGiftItem Add(long id, string words)
    {
        var made = Object.CopyTo(Object.Parent);
        made.IsActive = true;
        var item = made.Get<UIDebugGiftItem>()!;
        item.id = id;
        item.txt.Value = words;
        item.SelectToggle.IsOn = false;
        return item;
    }
}
