namespace Client;

/// <summary>An emoji that the player can choose.</summary>
public sealed class SendEmojiItemController : Component
{
    public Image image;

    private SendEmojiController main;
    private int emojiID;

    public void InitData(SendEmojiController main, TableEmoji row)
    {
        this.main = main;
        emojiID = row.ID;
        Util.LoadAndSetImageSprite(image, row.IconPath);
    }

    public void OnClick() => main.OnClickEmoji(emojiID);
}
