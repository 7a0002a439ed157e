namespace Server;

/// <summary>A present that a player may give their partner for nothing.</summary>
public sealed class PartnerGift
{
    public long Id;
    public long Target;
    public int Gift;
    public int Count;
}
