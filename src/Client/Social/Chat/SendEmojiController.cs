/*
 * Builds one row per emoji that may appear in the panel and keeps the current choice in
 * currentEmojiID. A click on a row comes back through OnClickEmoji, which changes only that choice
 * and the preview. The choice is sent in OnConfirm, while OnDelete sends -1 instead.
 */
namespace Client;

/// <summary>A window where the player chooses an emoji to show above their head.</summary>
public sealed class SendEmojiController : UIPopWindow
{
    public Image preview;
    public SceneObject list;
    public SceneObject itemTemplate;

    private int currentEmojiID;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var current = DataManager.Instance.emojiID;
        // An emoji hidden from the panel has no row, so its ShowInPanelID is selected instead. IDs
        // below 1 become 1 afterwards.
        if (TableManager.Instance.GetEmojiByID(current) is { ShowInPanel: false } hidden) current = hidden.ShowInPanelID;
        OnClickEmoji(Math.Max(current, 1));
        itemTemplate.IsActive = false;
        foreach (var row in TableManager.Instance.GetEmojiList(row => row.ShowInPanel) ?? [])
        {
            var item = itemTemplate.CopyTo(list);
            item.IsActive = true;
            item.Get<SendEmojiItemController>()!.ShowEmoji(this, row);
        }
    }

    public void OnClickEmoji(int emojiID)
    {
        currentEmojiID = emojiID;
        Util.LoadAndSetImageSprite(preview, TableManager.Instance.GetEmojiByID(emojiID)?.IconPath);
    }

    public void OnConfirm()
    {
        GameService.Instance.SendEmoji(currentEmojiID);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_EMOJI);
        Close();
    }

    public void OnDelete()
    {
        GameService.Instance.SendEmoji(-1);
        Close();
    }
}
