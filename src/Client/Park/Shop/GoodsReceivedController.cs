namespace Client;

/// <summary>Shows what somebody has bought for the player.</summary>
public sealed class GoodsReceivedController : UISubPopWindow<GoodsReceivedController.ArgsObject>
{
    public Text textDesc;
    public Image imageGoods;
    public Text textCount;

    protected override void OnOpened(ArgsObject? arg)
    {
        if (arg is not { } args) return;
        textDesc.Value = GameManager.Instance.GetPlayer(args.fromUID) is { } giver
            ? $"收到{giver.playerData.nick_name}给您购买的商品: "
            : "收到未知离线玩家给您购买的商品: ";
        textCount.Value = $"X{args.count}";
        if (args.goodsID is >= Global.AvatarMinID and <= Global.AvatarMaxID) Util.ShowHeadPic(imageGoods, args.goodsID);
    }

    public sealed class ArgsObject
    {
        public long fromUID;
        public int goodsID;
        public int count;
    }
}
