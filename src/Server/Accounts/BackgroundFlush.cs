namespace Server;

/// <summary>
/// Writes a file's latest changes to the disk once a second. It has its own thread, so that a busy disk doesn't hold up the server.
/// </summary>
internal sealed class BackgroundFlush : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    private readonly string file;
    private readonly ManualResetEventSlim end = new();
    private readonly Thread thread;

    public BackgroundFlush(string file)
    {
        this.file = file;
        thread = new Thread(FlushRegularly) { IsBackground = true, Name = nameof(BackgroundFlush) };
        thread.Start();
    }

    public void Dispose()
    {
        end.Set();
        thread.Join();
        end.Dispose();
    }

    private void FlushRegularly()
    {
        while (!end.Wait(Pause))
        {
            try
            {
                using var news = File.OpenHandle(file, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete);
                RandomAccess.FlushToDisk(news);
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                // The file doesn't exist yet, or the disk is full. Try again in a second.
            }
        }
    }
}
