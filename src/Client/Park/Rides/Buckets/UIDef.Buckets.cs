/*
 * Keeps the asset path of the ui_ParkOnVerge prefab as a constant.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkOnVerge = "Assets/GameRes/UI/Park/Prefabs/ui_ParkOnVerge.prefab";
}
