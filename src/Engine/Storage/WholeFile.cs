using System.Text;

namespace Engine;

/// <summary>Writes files whole or not at all: after a crash or on a full disk, the old one is still there.</summary>
public static class WholeFile
{
    /// <param name="isSecret">Nobody else on this machine may read it.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool isSecret = false)
    {
        var form = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (isSecret && !OperatingSystem.IsWindows()) form.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(path + ".new", form)) file.Write(bytes);
        File.Move(path + ".new", path, overwrite: true);
    }

    /// <inheritdoc cref="Write(string, ReadOnlySpan{byte}, bool)"/>
    public static void Write(string path, string text, bool isSecret = false) => Write(path, Encoding.UTF8.GetBytes(text), isSecret);
}
