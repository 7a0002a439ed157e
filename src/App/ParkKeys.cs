using Engine;
using Platform;

namespace App;

/// <summary>
/// Files by which the game windows of one system user recognise each other's park. The address of a park isn't enough, because a tunnel may
/// lead to another computer, or the park may belong to another user of this one.
/// </summary>
internal static class ParkKeys
{
    private static string Folder => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        "xingyu-park-keys");

    /// <summary>Saves the key with which other windows can enter a park as players on this computer.</summary>
    /// <param name="fingerprint">The fingerprint of the park's certificate.</param>
    public static void Save(string fingerprint, string key)
    {
        try
        {
            Directory.CreateDirectory(Folder);
            AtomicFile.Write(GetFile(fingerprint), key, isSecret: true);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Without the file, other windows open a park of their own.
        }
    }

    /// <summary>Returns the key for a park, or null if the park doesn't run in another window of this system user.</summary>
    /// <param name="fingerprint">The fingerprint of the certificate that the park has shown.</param>
    public static string? Find(string fingerprint) =>
        fingerprint.Length > 0 && GetFile(fingerprint) is var file && File.Exists(file) ? AtomicFile.ReadText(file) : null;

    private static string GetFile(string fingerprint) => Path.Combine(Folder, fingerprint);
}
