/*
 * Adds the prefab path that callers pass to UIManager for the boat operator window.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIBoatOperator = "Assets/GameRes/UI/Park/Prefabs/boat_operator.prefab";
}
