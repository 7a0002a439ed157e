using Engine;
using Workbench;

namespace App;

/// <summary>What the program begins with.</summary>
internal static class Start
{
    /// <summary>Fills the current world with its first scene.</summary>
    public static void Scene(World world)
    {
        world.Assets.Add(new FolderSource(ContentFolder()));
        WorkbenchScene.Build();
        WorkbenchScene.AddWindows();
    }

    /// <summary>The content folder beside the sources that the program was built from.</summary>
    private static string ContentFolder()
    {
        for (var at = new DirectoryInfo(AppContext.BaseDirectory); at is not null; at = at.Parent)
            if (Path.Combine(at.FullName, "content") is var folder && File.Exists(Path.Combine(folder, "Theme", "theme.xml"))) return folder;
        throw new InvalidOperationException("The game's content is missing: there is no folder \"content\" above the program.");
    }
}
