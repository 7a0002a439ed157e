/*
 * Holds the prefab paths under which UIManager opens the two fishing windows.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkFishingProgress = "Assets/GameRes/UI/Park/Prefabs/fishing_progress.prefab";
    public const string UIParkFishingResult = "Assets/GameRes/UI/Park/Prefabs/fishing_result.prefab";
}
