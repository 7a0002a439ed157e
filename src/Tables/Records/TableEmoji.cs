namespace Tables;

/// <summary>A picture over a player's head. A drawn one (dice, fists) ends in one of its results.</summary>
public sealed class TableEmoji
{
    public const string FILE_PATH = "Emoji";

    public int ID;
    [Asset] public string? IconPath;
    public bool ShowInPanel;
    [RowOf<TableEmoji>] public int ShowInPanelID;
    [Asset] public string[]? ImagePaths;
    public int AnimSpeed; // Pictures a second.
    public bool ShowEmojiAfterAnim;
    public float AnimTime; // Seconds.
    [RowOf<TableEmoji>] public int[]? EmojiIDs;
}
