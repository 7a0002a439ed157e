using DefProto;

namespace Client;

/// <summary>A gift in Bomb Cat. A player who has given it must wait before giving it to the same person again.</summary>
public sealed class SubGameBombCatEndGiftItem : SubGameGiftItem
{
    private long _CoolDownTs;

    /// <summary>Seconds until the gift can be given to the selected player again.</summary>
    public int LastTime { get; private set; }

    public override void SetData(GiftGoods? gift, long targetUid = 0)
    {
        base.SetData(gift, targetUid);
        _CoolDownTs = gift?.TargetCoolDownTs.GetValueOrDefault(targetUid) ?? 0;
    }

    protected override void OnFrame()
    {
        if (_CoolDownTs == 0) return;
        LastTime = (int)Math.Ceiling(Math.Max(_CoolDownTs - TimeUtil.GetServerTimeStampToMilliseconds_FromCache(), 0) / 1000.0);
        if (LastTime == 0) _CoolDownTs = 0;
        ActualPriceText.Value = LastTime > 0 ? $"{LastTime}秒后可赠送" : $"{GiftInfo!.Price}金币";
    }
}
