namespace Client;

/// <summary>A message about goods that another player has bought for the local player.</summary>
public sealed class GoodsReceivedController : UISubPopWindow<GoodsReceivedController.ArgsObject>
{
    public Text textDesc;
    public Image imageGoods;
    public Text textCount;

    public override bool IsNotice => true;

    protected override void OnOpened(ArgsObject? arg)
    {
        if (arg is not { } args) return;
        var giver = GameManager.Instance.GetPlayer(args.fromUID)?.playerData.nick_name ?? args.fromName;
        textDesc.Value = $"收到{giver ?? "未知离线玩家"}给您购买的商品: ";
        textCount.Value = $"X{args.count}";
        if (args.goodsID is >= Global.AvatarMinID and <= Global.AvatarMaxID) Util.ShowHeadPic(imageGoods, args.goodsID);
    }

    public sealed class ArgsObject
    {
        public long fromUID;
        public int goodsID;
        public int count;

        /// <summary>The giver's name, which is needed if they have left the park in the meantime.</summary>
        public string? fromName;
    }
}
