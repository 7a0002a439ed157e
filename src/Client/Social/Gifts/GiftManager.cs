namespace Client;

/// <summary>Gifts and their effects.</summary>
public sealed partial class GiftManager : Singleton<GiftManager>, IOnClear
{
    public void UpdateAllGifts(IEnumerable<DefProto.Gift> gifts) { }

    public void OnFennikGiftEvent(DefProto.Event happening) { }

    public void OnClear() { }
}
