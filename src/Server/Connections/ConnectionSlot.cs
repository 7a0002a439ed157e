using System.Diagnostics;

namespace Server;

/// <summary>A place for one network connection or client. The server has a limited number of them.</summary>
internal sealed class ConnectionSlot : IDisposable
{
    private readonly ConnectionSlots slots;
    private readonly Action disconnect;

    public ConnectionSlot(ConnectionSlots slots, string address, Action disconnect)
    {
        (this.slots, this.disconnect, Address) = (slots, disconnect, address);
        Node = new LinkedListNode<ConnectionSlot>(this);
    }

    public string Address { get; }

    /// <summary>When the slot was taken, as a <see cref="Stopwatch"/> timestamp.</summary>
    public long Begin { get; } = Stopwatch.GetTimestamp();

    /// <summary>The slot's position in the list of slots from the same address.</summary>
    public LinkedListNode<ConnectionSlot> Node { get; }

    /// <summary>The client that uses the slot, or null while it isn't known yet.</summary>
    public Connection? Client { get; set; }

    /// <summary>Whether the slot's client has logged in. Slots without a player are freed first if there aren't enough.</summary>
    public bool HasPlayer => Client?.Player is not null;

    /// <summary>Whether the slot belongs to a trusted player, such as a friend of the park's owner.</summary>
    public bool HasTrustedPlayer => Client?.Player is { IsTrusted: true };

    public long PendingBytes => Client?.PendingBytes ?? 0;

    /// <summary>Marks the slot as recently used. The slots that haven't been used for the longest time are freed first.</summary>
    public void MarkAsUsed() => slots.MarkAsUsed(this);

    public void Disconnect() => disconnect();

    public void Dispose() => slots.FreeSlot(this);
}
