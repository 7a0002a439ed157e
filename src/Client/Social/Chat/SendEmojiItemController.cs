/*
 * Shows one emoji's icon and passes its ID to the window on a click, so ShowEmoji must run before
 * OnClick.
 */
namespace Client;

/// <summary>An emoji that the player can choose.</summary>
public sealed class SendEmojiItemController : Component
{
    public Image image;

    private SendEmojiController main;
    private int emojiID;

    public void ShowEmoji(SendEmojiController window, TableEmoji emojiRow)
    {
        this.main = window;
        emojiID = emojiRow.ID;
        Util.LoadAndSetImageSprite(image, emojiRow.IconPath);
    }

    public void OnClick() => main.OnClickEmoji(emojiID);
}
