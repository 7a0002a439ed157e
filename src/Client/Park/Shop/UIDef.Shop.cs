/*
 * Holds the prefab paths that identify the shop's windows when they are opened, for example
 * through ShowSubPopWindow.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIChooseAvatar = "Assets/GameRes/UI/ChooseAvatar/Prefabs/choose_avatar.prefab";
    public const string UIGoodsBuyConfirm = "Assets/GameRes/UI/Payment/Prefabs/payment_confirm.prefab";
    public const string UIGoodsReceived = "Assets/GameRes/UI/Payment/Prefabs/payment_item_received.prefab";
}
