/*
 * Holds the prefab path of the window that shows a treasure box's reward.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIAirJewelBoxResult = "Assets/GameRes/UI/Park/Prefabs/AirJewelBoxResult.prefab";
}
