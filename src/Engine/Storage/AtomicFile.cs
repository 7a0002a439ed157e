using System.Diagnostics;
using System.Text;

namespace Engine;

/// <summary>Reads and writes files safely. If the program crashes or the disk fills up during writing, the old file is kept.</summary>
public static class AtomicFile
{
    /// <summary>How long to wait while another program is using the file, such as a virus scanner.</summary>
    private static readonly TimeSpan LockTimeout = TimeSpan.FromSeconds(1);

    /// <summary>Writes a file, and keeps the old one if this fails.</summary>
    /// <param name="isSecret">Whether to hide the file from other users of the machine. This has no effect on Windows.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool isSecret = false)
    {
        var form = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (isSecret && !OperatingSystem.IsWindows()) form.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(path + ".new", form)) file.Write(bytes);
        RetryWhileLocked(() =>
        {
            File.Move(path + ".new", path, overwrite: true);
            return true;
        });
    }

    /// <summary>Writes text to a file, and keeps the old file if this fails.</summary>
    /// <param name="isSecret">Whether to hide the file from other users of the machine. This has no effect on Windows.</param>
    public static void Write(string path, string text, bool isSecret = false) => Write(path, Encoding.UTF8.GetBytes(text), isSecret);

    public static byte[] Read(string path) => RetryWhileLocked(() => File.ReadAllBytes(path));

    public static string ReadText(string path) => RetryWhileLocked(() => File.ReadAllText(path));

    private static T RetryWhileLocked<T>(Func<T> access)
    {
        for (var watch = Stopwatch.StartNew(); ; Thread.Sleep(20))
        {
            try
            {
                return access();
            }
            catch (Exception failure)
                when ((failure.GetType() == typeof(IOException) || failure is UnauthorizedAccessException) && watch.Elapsed < LockTimeout)
            {
                // Another program is using the file, so try again. Some systems report this as a missing permission.
            }
        }
    }
}
