using System.Diagnostics;
using System.Text;

namespace Engine;

/// <summary>Writes files whole or not at all: after a crash or on a full disk, the old one is still there.</summary>
public static class WholeFile
{
    /// <summary>For so long a scanner or a backup may have a file for itself.</summary>
    private static readonly TimeSpan LongestHold = TimeSpan.FromSeconds(1);

    /// <param name="isSecret">Nobody else on this machine may read it.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool isSecret = false)
    {
        var form = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (isSecret && !OperatingSystem.IsWindows()) form.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(path + ".new", form)) file.Write(bytes);
        Patiently(() =>
        {
            File.Move(path + ".new", path, overwrite: true);
            return true;
        });
    }

    /// <inheritdoc cref="Write(string, ReadOnlySpan{byte}, bool)"/>
    public static void Write(string path, string text, bool isSecret = false) => Write(path, Encoding.UTF8.GetBytes(text), isSecret);

    public static byte[] Read(string path) => Patiently(() => File.ReadAllBytes(path));

    public static string ReadText(string path) => Patiently(() => File.ReadAllText(path));

    private static T Patiently<T>(Func<T> work)
    {
        for (var watch = Stopwatch.StartNew(); ; Thread.Sleep(20))
        {
            try
            {
                return work();
            }
            catch (Exception failure)
                when ((failure.GetType() == typeof(IOException) || failure is UnauthorizedAccessException) && watch.Elapsed < LongestHold)
            {
                // Held by another program, which some systems call a lack of rights.
            }
        }
    }
}
