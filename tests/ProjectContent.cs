using System.Runtime.CompilerServices;

/// <summary>Finds the game's content folder in the project.</summary>
internal static class ProjectContent
{
    public static string Folder { get; } = Find();

    private static string Find([CallerFilePath] string here = "") => Path.GetFullPath(Path.Combine(here, "../../content"));
}
