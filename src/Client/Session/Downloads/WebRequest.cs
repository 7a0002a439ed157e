using Platform;

namespace Client;

/// <summary>A download from the web, which runs in the background.</summary>
public sealed class WebRequest : IDisposable
{
    private const long DefaultMaxBytes = 256 << 20;

    private readonly CancellationTokenSource cancel = new();
    private readonly Task<byte[]> load;
    private long received;
    private long length;

    /// <param name="url">An address that begins with http or https.</param>
    /// <param name="file">The file to save the data to, or null to keep it in memory.</param>
    /// <param name="timeout">The time limit for the whole download, or null for none.</param>
    /// <param name="maxBytes">The maximum size in bytes. Larger downloads are cancelled.</param>
    /// <param name="httpClient">The client that sends the request. The default one is for downloads from parks.</param>
    /// <param name="otherUrl">The address to try if the server answers the first one with something else than a web page, or null.</param>
    public WebRequest(
        string url, string? file = null, TimeSpan? timeout = null, long maxBytes = DefaultMaxBytes, HttpClient? httpClient = null,
        string? otherUrl = null)
    {
        if (timeout is { } time) cancel.CancelAfter(time);
        load = Task.Run(() => Download(httpClient ?? HostConnector.ParkHttpClient, url, otherUrl, file, maxBytes));
        // Mark a failure as handled, in case the result of the download is never read.
        load.ContinueWith(task => task.Exception, TaskContinuationOptions.OnlyOnFaulted);
    }

    /// <summary>The download as a task, for asynchronous code.</summary>
    public Task<byte[]> Loading => load;

    public bool IsDone => load.IsCompleted;

    public bool HasSucceeded => load.IsCompletedSuccessfully;

    public float Progress =>
        HasSucceeded ? 1 : Interlocked.Read(ref length) is > 0 and var all ? (float)Interlocked.Read(ref received) / all : 0;

    public byte[] Data => HasSucceeded ? load.Result : [];

    public Exception? Problem => load.Exception?.InnerException;

    public string Error => load.Exception?.GetBaseException().Message ?? "";

    /// <summary>Cancels the download if it is still running.</summary>
    public void Dispose() => cancel.Cancel();

    private async Task<byte[]> Download(HttpClient httpClient, string url, string? otherUrl, string? file, long maxBytes)
    {
        try
        {
            return await Download(httpClient, url, file, maxBytes).ConfigureAwait(false);
        }
        catch (HttpRequestException problem) when (otherUrl is not null && problem.StatusCode is null
            && problem.HttpRequestError is not (HttpRequestError.ConnectionError or HttpRequestError.NameResolutionError))
        {
            return await Download(httpClient, otherUrl, file, maxBytes).ConfigureAwait(false);
        }
    }

    private async Task<byte[]> Download(HttpClient httpClient, string url, string? file, long maxBytes)
    {
        if (file is not null) Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            throw new InvalidOperationException("Not an address on the web.");
        using var answer = await httpClient.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, cancel.Token).ConfigureAwait(false);
        answer.EnsureSuccessStatusCode();
        var contentLength = answer.Content.Headers.ContentLength ?? 0;
        Interlocked.Exchange(ref length, contentLength);
        await using var stream = await answer.Content.ReadAsStreamAsync(cancel.Token).ConfigureAwait(false);
        await using Stream body = file is null ? new MemoryStream((int)Math.Min(contentLength, maxBytes)) : File.Create(file);
        var piece = new byte[64 << 10];
        for (int count; (count = await stream.ReadAsync(piece, cancel.Token).ConfigureAwait(false)) > 0;)
        {
            if (Interlocked.Add(ref received, count) > maxBytes) throw new InvalidDataException("The download is too large.");
            await body.WriteAsync(piece.AsMemory(0, count), cancel.Token).ConfigureAwait(false);
        }
        // If the data fills the buffer exactly, return the buffer itself, because copying a large file would be slow.
        return body is MemoryStream memory ? memory.Length == memory.Capacity ? memory.GetBuffer() : memory.ToArray() : [];
    }
}
