namespace Client;

public static partial class UIDef
{
    public const string BilliardSettlement = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/BilliardSettlement";
    public const string BilliardCueShop = "ui_cue_shop";
    public const string BilliardCueGive = "ui_give";
    public const string BilliardGiftBoxPop = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/Billiard_continuous";
    public const string BilliardEndGiftPop = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/Billiard_end_gift";
    public const string BilliardEndGiftPop_single = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/Billiard_end_gift_single";
}
