namespace Server;

/// <summary>Has the disk take in a file's news once a second, on a thread of its own: a busy disk holds up nobody in the park.</summary>
internal sealed class BackgroundFlush : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    private readonly string file;
    private readonly ManualResetEventSlim end = new();
    private readonly Thread thread;

    public BackgroundFlush(string file)
    {
        this.file = file;
        thread = new Thread(Work) { IsBackground = true, Name = nameof(BackgroundFlush) };
        thread.Start();
    }

    public void Dispose()
    {
        end.Set();
        thread.Join();
        end.Dispose();
    }

    private void Work()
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
                // Nothing was written yet, or the disk is full; the next try takes it along.
            }
        }
    }
}
