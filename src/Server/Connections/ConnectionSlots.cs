namespace Server;

/// <summary>
/// Limits the number of connections, in total and from one address. If all slots are taken, a new connection replaces the one without a
/// login that has been inactive longest.
/// </summary>
internal sealed class ConnectionSlots(int maxPerAddress, int maxInTotal)
{
    /// <summary>The address of clients on the server's own computer. They have slots of their own, which guests can't take.</summary>
    public const string OwnAddress = "";

    private readonly Lock changing = new();

    /// <summary>The slots that are taken, by address. The least recently used ones come first.</summary>
    private readonly Dictionary<string, LinkedList<ConnectionSlot>> slotsByAddress = [];
    private int count;

    /// <summary>Takes a slot, and frees another one if necessary.</summary>
    /// <param name="disconnect">Disconnects the client if its slot is needed for another one.</param>
    /// <param name="isReturning">Whether the slot is for a player who was here on an earlier day.</param>
    /// <returns>Null if there is no free slot, and none can be freed.</returns>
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
                replacedSlot = crowds.Select(crowd => FindReplaceableSlot(crowd, isReturning)).FirstOrDefault(least => least is not null);
                if (replacedSlot is null) return null;
                Remove(replacedSlot);
            }
            Add(slot);
        }
        replacedSlot?.Disconnect();
        return slot;
    }

    /// <summary>Disconnects the clients with the most unsent data if all clients from one address together need too much memory.</summary>
    public void LimitMemory(long maxBytes)
    {
        ConnectionSlot[][] crowds;
        lock (changing) crowds = [.. slotsByAddress.Values.Select(crowd => crowd.ToArray())];
        foreach (var crowd in crowds)
        {
            var bytes = crowd.Sum(slot => slot.PendingBytes);
            foreach (var slot in crowd.OrderByDescending(slot => slot.PendingBytes))
            {
                if (bytes <= maxBytes) break;
                bytes -= slot.PendingBytes;
                slot.Disconnect();
            }
        }
    }

    public void Refresh(ConnectionSlot slot)
    {
        lock (changing)
        {
            if (Remove(slot)) Add(slot);
        }
    }

    public void Free(ConnectionSlot slot)
    {
        lock (changing) Remove(slot);
    }

    private static ConnectionSlot? FindReplaceableSlot(LinkedList<ConnectionSlot> crowd, bool isForReturning) =>
        crowd.FirstOrDefault(slot => !slot.HasPlayer) ?? (isForReturning ? crowd.LastOrDefault(slot => !slot.HasTrustedPlayer) : null);

    private void Add(ConnectionSlot slot)
    {
        if (!slotsByAddress.TryGetValue(slot.Address, out var there)) slotsByAddress[slot.Address] = there = [];
        there.AddLast(slot.Node);
        count++;
    }

    private bool Remove(ConnectionSlot slot)
    {
        if (slot.Node.List is not { } there) return false;
        there.Remove(slot.Node);
        if (there.Count == 0) slotsByAddress.Remove(slot.Address);
        count--;
        return true;
    }
}
