namespace Tables;

/// <summary>An emoji that players can show above their heads. Some of them, such as dice, have a random result.</summary>
public sealed class TableEmoji
{
    public const string FILE_PATH = "Emoji";

    public int ID;
    [Asset] public string? IconPath;
    public bool ShowInPanel;
    [RowOf<TableEmoji>] public int ShowInPanelID;
    [Asset] public string[]? ImagePaths;
    public int AnimSpeed; // Pictures per second.
    public bool ShowEmojiAfterAnim;
    public float AnimTime; // Seconds until dice show their result.
    [RowOf<TableEmoji>] public int[]? EmojiIDs;
}
