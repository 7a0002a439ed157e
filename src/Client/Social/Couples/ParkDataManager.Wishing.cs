/*
 * Keeps the wishes in two parts: the IDs in the order of the server's reply, and the data of each
 * wish by ID. UpdateWishingList brings both in line with a list reply, and UpdateWishingItem later
 * adds the two texts to a wish that is already stored. Both send their event only once the data is
 * in place.
 */
using DefProto;

namespace Client;

/// <summary>Stores the wishes that couples have left at the wishing tree.</summary>
public sealed partial class ParkDataManager
{
    public List<long> WishingItemIDs { get; } = [];

    public Dictionary<long, WishingItemData> WishingDataDict { get; } = [];

    /// <summary>When the player last invited their partner to make a wish, in seconds of game time. 0 means never.</summary>
    public double LastWishingInviteCpTime { get; set; }

    public void UpdateWishingList(SCWishTreeList res)
    {
        WishingItemIDs.Clear();
        foreach (var entry in res.SimpleEntries)
        {
            WishingItemIDs.Add(entry.Id);
            // Keep a known wish as it is, so that texts loaded earlier aren't lost. If 1, 2 and 3
            // are stored and the reply lists 2, 3 and 4, only 4 is created, and 1 is removed
            // below.
            if (WishingDataDict.ContainsKey(entry.Id)) continue;
            WishingDataDict[entry.Id] = entry.PlayerData is [var first, var second]
                ? new WishingItemData
                {
                    Id = entry.Id, Uid1 = first.Id, Name1 = first.Name, Uid2 = second.Id, Name2 = second.Name, Timestamp = entry.Date
                }
                : new WishingItemData { Id = entry.Id };
        }
        // ToList finishes the comparison before the dictionary changes.
        foreach (var gone in WishingDataDict.Keys.Except(WishingItemIDs).ToList()) WishingDataDict.Remove(gone);
        EventDispatcher.Instance.DispatchEvent(EventType.WishingListUpdate);
    }

    public void UpdateWishingItem(SCWishTreeContent res)
    {
        // A reply for a wish that has since left the list is dropped without an event.
        if (res.Entry is not { PlayerData: [var first, var second] } entry || GetWishingDataById(entry.Id) is not { } wish) return;
        (wish.Content1, wish.Content2, wish.HasDetail) = (first.Content, second.Content, true);
        EventDispatcher.Instance.DispatchEvent(EventType.WishingItemContentUpdate);
    }

    public WishingItemData? GetWishingDataById(long wishId) => WishingDataDict.GetValueOrDefault(wishId);

    public WishingItemData? GetWishingDataByIndex(int wishIndex) =>
        wishIndex >= 0 && wishIndex < WishingItemIDs.Count ? GetWishingDataById(WishingItemIDs[wishIndex]) : null;
}
