namespace Client;

/// <summary>One couple's wishes. The texts come later than the rest.</summary>
public sealed class WishingItemData
{
    public long Id;
    public long Uid1;
    public long Uid2;
    public long Timestamp;
    public string Name1 = "";
    public string Name2 = "";
    public bool HasDetail;
    public string Content1 = "";
    public string Content2 = "";
}
