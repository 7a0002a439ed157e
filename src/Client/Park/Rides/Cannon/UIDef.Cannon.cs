/*
 * Keeps the asset path of the cannon's waiting window.
 */
namespace Client;

public static partial class UIDef
{
    public const string UICannonWait = "Assets/GameRes/UI/Park/Prefabs/cannon_wait.prefab";
}
