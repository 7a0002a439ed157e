/*
 * Holds the prefab path by which the countdown window is opened.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkMegaDropCountdown = "Assets/GameRes/UI/Park/Prefabs/megadrop_countdown.prefab";
}
