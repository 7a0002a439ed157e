namespace Server;

/// <summary>
/// So many may come from one address, and so many in all. There is room for whoever comes, as long as somebody is there who hasn't
/// logged in: then whoever of them has done nothing for the longest time goes.
/// </summary>
internal sealed class Slots(int mostFromOne, int mostInAll)
{
    /// <summary>The host's own machine has slots of its own, which no guest can take.</summary>
    public const string Own = "";

    private readonly Lock changing = new();

    /// <summary>Whoever did something last is the last one.</summary>
    private readonly List<Slot> taken = [];

    /// <param name="leave">Sends away whoever has the slot.</param>
    /// <returns>None when players have them all.</returns>
    public Slot? Take(string address, Action leave)
    {
        Slot? before = null;
        var slot = new Slot(this, address, leave);
        lock (changing)
        {
            var isCrowded = taken.Count(other => other.Address == address) >= mostFromOne;
            if (isCrowded || taken.Count >= mostInAll && address != Own)
            {
                before = taken.Where(other => !other.IsKept && (!isCrowded || other.Address == address))
                    .GroupBy(other => other.Address).MaxBy(crowd => crowd.Count())?.First();
                if (before is null) return null;
                taken.Remove(before);
            }
            taken.Add(slot);
        }
        before?.Leave();
        return slot;
    }

    /// <summary>Where those from one address together keep more of the memory than they may, whoever keeps most goes.</summary>
    public void Weigh(long mostBytes)
    {
        Slot[] all;
        lock (changing) all = [.. taken];
        foreach (var crowd in all.GroupBy(slot => slot.Address))
        {
            var bytes = crowd.Sum(slot => slot.Bytes);
            foreach (var slot in crowd.OrderByDescending(slot => slot.Bytes).TakeWhile(_ => bytes > mostBytes))
            {
                bytes -= slot.Bytes;
                slot.Leave();
            }
        }
    }

    public void Refresh(Slot slot)
    {
        lock (changing)
        {
            if (taken.Remove(slot)) taken.Add(slot);
        }
    }

    public void Free(Slot slot)
    {
        lock (changing) taken.Remove(slot);
    }
}
