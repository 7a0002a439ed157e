namespace Client;

/// <summary>Shows what somebody has given to the player.</summary>
public sealed class GoodsReceivedController : UISubPopWindow
{
    public sealed class ArgsObject
    {
        public long fromUID;
        public int goodsID;
        public int count;
    }
}
