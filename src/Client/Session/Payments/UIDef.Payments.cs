/*
 * Holds the prefab paths of the recharge window and its payment confirmation.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIPayment = "Assets/GameRes/NewUI/Recharge/Prefabs/payment.prefab";
    public const string UIRecharge = "Assets/GameRes/NewUI/Recharge/Prefabs/recharge.prefab";
}
