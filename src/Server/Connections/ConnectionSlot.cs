using System.Diagnostics;

namespace Server;

/// <summary>A place for one network connection or client. The server has a limited number of them.</summary>
internal sealed class ConnectionSlot : IDisposable
{
    /// <summary>After this time, a client that hasn't logged in may lose its slot to another one.</summary>
    private static readonly TimeSpan MaxLoginTime = TimeSpan.FromSeconds(2);

    private readonly ConnectionSlots slots;
    private readonly Action disconnect;
    private long begin = Stopwatch.GetTimestamp();
    private bool isQueuing;

    public ConnectionSlot(ConnectionSlots slots, string address, Action disconnect)
    {
        (this.slots, this.disconnect, Address) = (slots, disconnect, address);
        Node = new LinkedListNode<ConnectionSlot>(this);
    }

    public string Address { get; }

    /// <summary>Whether the client has had enough time to log in.</summary>
    public bool IsOverdue => !isQueuing && Stopwatch.GetElapsedTime(begin) > MaxLoginTime;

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

    /// <summary>Called when the client has to wait for the server. This time doesn't count as time to log in.</summary>
    public void PauseLoginTime() => isQueuing = true;

    public void ResumeLoginTime() => (isQueuing, begin) = (false, Stopwatch.GetTimestamp());

    public void Disconnect() => disconnect();

    public void Dispose() => slots.FreeSlot(this);
}
