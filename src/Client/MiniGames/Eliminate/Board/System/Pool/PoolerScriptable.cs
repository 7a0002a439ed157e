/*
 * Reads pool settings from an asset, one entry per child node, for ObjectPooler to find by name. A
 * node without a template is reported and skipped, and the others still load.
 */
namespace Mellowfig.Scripts.System.Pool;

/// <summary>Lists the pieces and effects that the object pool keeps ready.</summary>
public sealed class PoolerScriptable : IAsset<PoolerScriptable>
{
    public List<ObjectPoolItem> itemsToPool { get; } = [];

    public static PoolerScriptable? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var settings = new PoolerScriptable();
        foreach (var node in root.Children)
        {
            // Fallbacks are an empty name, the default holder, amount 0 and expansion allowed, so
            // a node with only a template gets no copies in advance.
            if (node.Read<Template?>(file, "template", null) is { } template)
                settings.itemsToPool.Add(
                    new ObjectPoolItem(
                        node["name"] ?? "", template, node["pool"] ?? ObjectPooler.DefaultRootObjectPoolName, node.Read(file, "amount", 0),
                        node.Read(file, "expands", true)));
            else
                file.ReportError(node, "a pooled thing needs a template.");
        }
        return settings;
    }
}
