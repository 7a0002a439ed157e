namespace Server;

/// <summary>A free gift that a player has earned in the ranked mode, and may give to their teammate.</summary>
public sealed class PartnerGift
{
    public long Id;
    public long Target;
    public int Gift;
    public int Count;
}
