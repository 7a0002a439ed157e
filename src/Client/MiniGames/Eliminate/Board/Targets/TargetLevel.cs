namespace Mellowfig.Scripts.TargetScripts;

/// <summary>The targets of one level.</summary>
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

    /// <param name="most">So many at once on the board, of those that come in by themselves.</param>
    /// <param name="star">1 to 3: the amount is the score of this star.</param>
    public sealed record Entry(string kind, int count, List<Sprite> sprites, int most, bool NotFinishUntilMoveOut, int star);
}
