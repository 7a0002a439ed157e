using Platform;

namespace Client;

/// <summary>One download, watched frame by frame.</summary>
public sealed class WebRequest : IDisposable
{
    private const long LargestBody = 256 << 20;

    private readonly CancellationTokenSource cancel = new();
    private readonly Task<byte[]> load;
    private long received;
    private long length;

    /// <param name="url">An address that begins with http or https.</param>
    /// <param name="file">Where to put what comes, when it is too large for the memory.</param>
    /// <param name="longest">How long all of it may take.</param>
    /// <param name="largest">The bytes that may come; whoever sends more is not listened to.</param>
    /// <param name="road">How whoever has it is reached; none for a park.</param>
    public WebRequest(string url, string? file = null, TimeSpan? longest = null, long largest = LargestBody, HttpClient? road = null)
    {
        if (longest is { } time) cancel.CancelAfter(time);
        load = Task.Run(() => Load(road ?? HostConnector.ToParks, url, file, largest));
        // A failure that nobody asks for any more is none.
        load.ContinueWith(task => task.Exception, TaskContinuationOptions.OnlyOnFaulted);
    }

    /// <summary>For whoever can wait without frames.</summary>
    public Task<byte[]> Loading => load;

    public bool IsDone => load.IsCompleted;

    public bool HasSucceeded => load.IsCompletedSuccessfully;

    public float Progress =>
        HasSucceeded ? 1 : Interlocked.Read(ref length) is > 0 and var all ? (float)Interlocked.Read(ref received) / all : 0;

    public byte[] Data => HasSucceeded ? load.Result : [];

    public Exception? Problem => load.Exception?.InnerException;

    public string Error => load.Exception?.GetBaseException().Message ?? "";

    /// <summary>Gives the download up, if it still runs.</summary>
    public void Dispose() => cancel.Cancel();

    private async Task<byte[]> Load(HttpClient road, string url, string? file, long largest)
    {
        if (file is not null) Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            throw new InvalidOperationException("Not an address on the web.");
        using var answer = await road.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, cancel.Token).ConfigureAwait(false);
        answer.EnsureSuccessStatusCode();
        var told = answer.Content.Headers.ContentLength ?? 0;
        Interlocked.Exchange(ref length, told);
        await using var stream = await answer.Content.ReadAsStreamAsync(cancel.Token).ConfigureAwait(false);
        await using Stream body = file is null ? new MemoryStream((int)Math.Min(told, largest)) : File.Create(file);
        var piece = new byte[64 << 10];
        for (int count; (count = await stream.ReadAsync(piece, cancel.Token).ConfigureAwait(false)) > 0;)
        {
            if (Interlocked.Add(ref received, count) > largest) throw new InvalidDataException("The download is too large.");
            await body.WriteAsync(piece.AsMemory(0, count), cancel.Token).ConfigureAwait(false);
        }
        // Of a large file there is no second copy.
        return body is MemoryStream memory ? memory.Length == memory.Capacity ? memory.GetBuffer() : memory.ToArray() : [];
    }
}
