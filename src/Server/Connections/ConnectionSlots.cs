namespace Server;

/// <summary>
/// So many may come from one address, and so many in all. There is room for whoever comes, as long as somebody is there who hasn't
/// logged in: then whoever of them has done nothing for the longest time goes, from the fullest address. For who was here on an earlier
/// day the last one goes whom the park doesn't know: an account may be as old as it likes.
/// </summary>
internal sealed class ConnectionSlots(int mostFromOne, int mostInAll)
{
    /// <summary>The host's own machine has slots of its own, which no guest can take.</summary>
    public const string Own = "";

    private readonly Lock changing = new();

    /// <summary>By address; whoever did something last is the last one there.</summary>
    private readonly Dictionary<string, LinkedList<ConnectionSlot>> taken = [];
    private int count;

    /// <param name="leave">Sends away whoever has the slot.</param>
    /// <param name="isKnown">It is for somebody who was here on an earlier day.</param>
    /// <returns>None when players have them all.</returns>
    public ConnectionSlot? Take(string address, Action leave, bool isKnown = false)
    {
        ConnectionSlot? before = null;
        var slot = new ConnectionSlot(this, address, leave);
        lock (changing)
        {
            var isCrowded = taken.TryGetValue(address, out var there) && there.Count >= mostFromOne;
            if (isCrowded || count >= mostInAll && address != Own)
            {
                IEnumerable<LinkedList<ConnectionSlot>> crowds = isCrowded
                    ? [there!] : taken.Values.OrderByDescending(crowd => crowd.Count);
                before = crowds.Select(crowd => FindLeast(crowd, isKnown)).FirstOrDefault(least => least is not null);
                if (before is null) return null;
                Remove(before);
            }
            Add(slot);
        }
        before?.Leave();
        return slot;
    }

    /// <summary>Where those from one address together keep more of the memory than they may, whoever keeps most goes.</summary>
    public void Weigh(long mostBytes)
    {
        ConnectionSlot[][] crowds;
        lock (changing) crowds = [.. taken.Values.Select(crowd => crowd.ToArray())];
        foreach (var crowd in crowds)
        {
            var bytes = crowd.Sum(slot => slot.Bytes);
            foreach (var slot in crowd.OrderByDescending(slot => slot.Bytes))
            {
                if (bytes <= mostBytes) break;
                bytes -= slot.Bytes;
                slot.Leave();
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

    private static ConnectionSlot? FindLeast(LinkedList<ConnectionSlot> crowd, bool isForKnown) =>
        crowd.FirstOrDefault(slot => !slot.IsKept) ?? (isForKnown ? crowd.LastOrDefault(slot => !slot.IsKnown) : null);

    private void Add(ConnectionSlot slot)
    {
        if (!taken.TryGetValue(slot.Address, out var there)) taken[slot.Address] = there = [];
        there.AddLast(slot.Node);
        count++;
    }

    private bool Remove(ConnectionSlot slot)
    {
        if (slot.Node.List is not { } there) return false;
        there.Remove(slot.Node);
        if (there.Count == 0) taken.Remove(slot.Address);
        count--;
        return true;
    }
}
