namespace Server;

/// <summary>What one connection, or one client's line, takes of the host's machine until it ends.</summary>
internal sealed class ConnectionSlot : IDisposable
{
    private readonly ConnectionSlots all;
    private readonly Action leave;

    public ConnectionSlot(ConnectionSlots all, string address, Action leave)
    {
        (this.all, this.leave, Address) = (all, leave, address);
        Node = new LinkedListNode<ConnectionSlot>(this);
    }

    public string Address { get; }

    /// <summary>Its place among those from the same address.</summary>
    public LinkedListNode<ConnectionSlot> Node { get; }

    /// <summary>Whom it serves, once that is known.</summary>
    public Connection? Client { get; set; }

    /// <summary>Whoever has logged in keeps theirs.</summary>
    public bool IsKept => Client?.Player is not null;

    /// <summary>Somebody has it whom the park knows.</summary>
    public bool IsKnown => Client?.Player is { IsKnown: true };

    public long Bytes => Client?.Bytes ?? 0;

    /// <summary>It is of use again.</summary>
    public void Refresh() => all.Refresh(this);

    public void Leave() => leave();

    public void Dispose() => all.Free(this);
}
