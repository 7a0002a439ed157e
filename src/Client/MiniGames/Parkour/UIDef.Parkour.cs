/*
 * Gives the prefab path of each parkour window, which the code that opens the window passes to
 * UIManager.OpenPopWindow. A prefab that moves needs its path changed here.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkourBlessing = "Assets/GameRes/UI/Parkour/Prefabs/parkour_blessing1.prefab";
    public const string UIParkourIntroduce = "Assets/GameRes/UI/Parkour/Prefabs/parkour_introduce.prefab";
    public const string UIParkourPhotograph = "Assets/GameRes/UI/Parkour/Prefabs/ui_parkour_Photograph.prefab";
    public const string UIParkourWin = "Assets/GameRes/UI/Parkour/Prefabs/parkour_win.prefab";
    public const string UIParkourEndGift = "Assets/GameRes/UI/Parkour/Prefabs/parkour_end_gift.prefab";
}
