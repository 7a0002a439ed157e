namespace Client;

/// <summary>A gift or a player to choose while testing.</summary>
public sealed class UIDebugGiftItem : Component
{
    public Image img;
    public Text txt;
    public Toggle SelectToggle;

    /// <summary>The gift's id, or the player's.</summary>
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
