using System.Runtime.CompilerServices;

namespace Client.Tests;

/// <summary>The game's own content, as it lies in the project.</summary>
internal static class ContentFolder
{
    public static string Path { get; } = Find();

    private static string Find([CallerFilePath] string here = "") =>
        System.IO.Path.GetFullPath(System.IO.Path.Combine(System.IO.Path.GetDirectoryName(here)!, "../../content"));
}
