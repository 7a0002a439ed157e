/*
 * Holds the prefab paths that callers pass to UIManager to open the windows for private messages.
 */
namespace Client;

public static partial class UIDef
{
    public const string UISocialize = "Assets/GameRes/NewUI/Chat/Prefabs/ui_social.prefab";
    public const string UILetterStrip = "Assets/GameRes/NewUI/Chat/Prefabs/ui_letter_strip.prefab";
    public const string UIRenamePanel = "Assets/GameRes/NewUI/Chat/Prefabs/ui_rename_panel.prefab";
}
