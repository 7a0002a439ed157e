namespace Server;

/// <summary>
/// Limits the number of connections, in total and from one address. If all slots are taken, a new connection replaces an old one that
/// hasn't logged in.
/// </summary>
internal sealed class ConnectionSlots(int maxPerAddress, int maxInTotal)
{
    /// <summary>The address of clients on the server's own computer. They get a slot even if the park is full.</summary>
    public const string OwnAddress = "";

    private readonly Lock changing = new();

    /// <summary>The slots that are taken, by address. The least recently used ones come first.</summary>
    private readonly OrderedDictionary<string, LinkedList<ConnectionSlot>> slotsByAddress = [];
    private int count;

    /// <summary>Takes a slot, and frees another one if necessary. Returns null if all are taken and none can be freed.</summary>
    /// <param name="disconnect">Called if the slot is given to another client later.</param>
    /// <param name="isReturning">Whether a known player is returning. They may replace a player who isn't trusted.</param>
    public ConnectionSlot? TakeSlot(string address, Action disconnect, bool isReturning = false)
    {
        ConnectionSlot? replacedSlot = null;
        var slot = new ConnectionSlot(this, address, disconnect);
        lock (changing)
        {
            var isCrowded = slotsByAddress.TryGetValue(address, out var addressSlots) && addressSlots.Count >= maxPerAddress;
            if (isCrowded || count >= maxInTotal && address != OwnAddress)
            {
                IEnumerable<LinkedList<ConnectionSlot>> crowds = isCrowded
                    ? [addressSlots!] : slotsByAddress.Values.OrderByDescending(crowd => crowd.Count);
                replacedSlot = crowds.Select(crowd => FindReplaceableSlot(crowd, isReturning, givesTime: isCrowded))
                    .FirstOrDefault(least => least is not null);
                if (replacedSlot is null) return null;
                TryRemoveSlot(replacedSlot);
            }
            AddSlot(slot);
        }
        replacedSlot?.Disconnect();
        return slot;
    }

    /// <summary>Disconnects clients if their address uses too much memory, starting with those that have the most unsent data.</summary>
    public void DisconnectClientsOverMemoryLimit(long maxBytesPerAddress)
    {
        ConnectionSlot[][] crowds;
        lock (changing) crowds = [.. slotsByAddress.Values.Select(crowd => crowd.ToArray())];
        foreach (var crowd in crowds)
        {
            var bytes = crowd.Sum(slot => slot.PendingBytes);
            foreach (var slot in crowd.OrderByDescending(slot => slot.PendingBytes))
            {
                if (bytes <= maxBytesPerAddress) break;
                bytes -= slot.PendingBytes;
                slot.Disconnect();
            }
        }
    }

    public void MarkAsUsed(ConnectionSlot slot)
    {
        lock (changing)
        {
            if (TryRemoveSlot(slot)) AddSlot(slot);
        }
    }

    public void FreeSlot(ConnectionSlot slot)
    {
        lock (changing) TryRemoveSlot(slot);
    }

    /// <param name="givesTime">Whether clients can keep their slots while they log in. Otherwise, others from the same address could take
    /// them away by connecting all the time.</param>
    private static ConnectionSlot? FindReplaceableSlot(LinkedList<ConnectionSlot> addressSlots, bool isReturningPlayer, bool givesTime) =>
        addressSlots.FirstOrDefault(slot => !slot.HasPlayer && (slot.IsOverdue || !givesTime))
            ?? (isReturningPlayer ? addressSlots.LastOrDefault(slot => !slot.HasTrustedPlayer) : null);

    private void AddSlot(ConnectionSlot slot)
    {
        if (!slotsByAddress.TryGetValue(slot.Address, out var there)) slotsByAddress[slot.Address] = there = [];
        there.AddLast(slot.Node);
        count++;
    }

    private bool TryRemoveSlot(ConnectionSlot slot)
    {
        if (slot.Node.List is not { } there) return false;
        there.Remove(slot.Node);
        if (there.Count == 0) slotsByAddress.Remove(slot.Address);
        count--;
        return true;
    }
}
