namespace Server;

/// <summary>What one connection, or one client's line, takes of the host's machine until it ends.</summary>
internal sealed class Slot(Slots all, string address, Action leave) : IDisposable
{
    public string Address => address;

    /// <summary>Whom it serves, once that is known.</summary>
    public Connection? Client { get; set; }

    /// <summary>Whoever has logged in keeps theirs.</summary>
    public bool IsKept => Client?.Player is not null;

    public long Bytes => Client?.Bytes ?? 0;

    /// <summary>It is of use again.</summary>
    public void Refresh() => all.Refresh(this);

    public void Leave() => leave();

    public void Dispose() => all.Free(this);
}
