using System.Runtime.CompilerServices;

/// <summary>Finds the game's content folder in the project.</summary>
internal static class ProjectContent
{
    public static string Folder { get; } = FindFolder();

    private static string FindFolder([CallerFilePath] string thisFile = "") => Path.GetFullPath(Path.Combine(thisFile, "../../content"));
}
