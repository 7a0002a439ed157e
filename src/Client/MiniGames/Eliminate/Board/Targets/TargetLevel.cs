namespace Mellowfig.Scripts.TargetScripts;

/// <summary>The targets of one match-three level.</summary>
public sealed class TargetLevel : IAsset<TargetLevel>
{
    public List<Entry> targets { get; } = [];

    public static TargetLevel? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var level = new TargetLevel();
        foreach (var node in root.Children)
        {
            level.targets.Add(new Entry(
                node["kind"] ?? "", node.Read(file, "count", 1), node.Read(file, "sprites", new List<Sprite>()), node.Read(file, "most", 1),
                node.Read(file, "waitsForMove", false), node.Read(file, "star", 0)));
        }
        return level;
    }

    /// <summary>One of the level's targets.</summary>
    /// <param name="most">Maximum number of these pieces that are on the board at the same time.</param>
    /// <param name="star">The star whose score must be reached, from 1 to 3, or 0 for other targets.</param>
    public sealed record Entry(string kind, int count, List<Sprite> sprites, int most, bool NotFinishUntilMoveOut, int star);
}
