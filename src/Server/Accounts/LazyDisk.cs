using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Has the disk take in what was written, a moment later and on a thread of its own: a busy disk holds up nobody in the park.</summary>
internal sealed class LazyDisk : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    private readonly SqliteConnection file;
    private readonly ManualResetEventSlim end = new();
    private readonly Thread thread;

    public LazyDisk(SqliteConnection file)
    {
        this.file = file;
        thread = new Thread(Work) { IsBackground = true, Name = nameof(LazyDisk) };
        thread.Start();
    }

    public void Dispose()
    {
        end.Set();
        thread.Join();
        file.Dispose();
        end.Dispose();
    }

    private void Work()
    {
        while (!end.Wait(Pause))
        {
            try
            {
                if (file.State != System.Data.ConnectionState.Open) file.Open();
                using var settle = file.CreateCommand();
                settle.CommandText = "PRAGMA wal_checkpoint(PASSIVE)";
                settle.ExecuteNonQuery();
            }
            catch (SqliteException)
            {
                // A full disk, most likely. All is in the log still, and the next try takes it along.
            }
        }
    }
}
