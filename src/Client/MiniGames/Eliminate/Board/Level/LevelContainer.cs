/*
 * Turns the parsed tree of a level file into a LevelData, taking the settings from the root node
 * and one board from each of its children.
 */
namespace Mellowfig.Scripts.Level;

/// <summary>A file with a match-three level.</summary>
public sealed class LevelContainer : IAsset<LevelContainer>
{
    public LevelData levelData { get; private init; } = new();

    public static LevelContainer? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var level = new LevelData
        {
            targetName = root.Read(file, "target", "CollectItems"),
            limit = root.Read(file, "limit", 25),
            colorLimit = root.Read(file, "colorLimit", 5),
            star1 = root.Read(file, "star1", 100),
            star2 = root.Read(file, "star2", 300),
            star3 = root.Read(file, "star3", 500),
            enableMarmalade = root.Read(file, "hasMarmalade", false),
            SpawnerExits = root.Read(file, "hasSpawners", false),
            generateIngredientOnlyFromSpawner = root.Read(file, "ingredientsFromSpawners", false),
        };
        // A child becomes a board whatever its name, and its place in the file is the index that
        // GetField uses.
        foreach (var node in root.Children) level.fields.Add(FieldData.Read(node, file));
        // The level is still returned, with an empty fields list.
        if (level.fields.Count == 0) file.ReportError(root, "a level needs a field.");
        return new LevelContainer { levelData = level };
    }
}
