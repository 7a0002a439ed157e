namespace Client;

/// <summary>The two wishes of a couple. Their texts are loaded only when the player opens them.</summary>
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
