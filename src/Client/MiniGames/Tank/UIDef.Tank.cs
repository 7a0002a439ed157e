namespace Client;

public static partial class UIDef
{
    public const string SubGameTankMainUI = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/MainUI_Tank";
    public const string SubGameTankUISettle = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITankSettle";
    public const string SubGameTankUILose = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITankLose";
    public const string SubGameTankUIEndGiftA = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITamkEndGiftA";
    public const string SubGameTankUIEndGiftB = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITamkEndGiftB";
    public const string SubGameTankUIGiftMask = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITankGiftMask";
}
