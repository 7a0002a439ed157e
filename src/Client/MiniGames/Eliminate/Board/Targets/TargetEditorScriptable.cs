/*
 * Reads the available kinds of level targets from an asset, one TargetContainer per child node, or
 * returns null if the asset cannot be parsed.
 */
namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Lists all kinds of targets that match-three levels can have.</summary>
public sealed class TargetEditorScriptable : IAsset<TargetEditorScriptable>
{
    public List<TargetContainer> targets { get; } = [];

    public static TargetEditorScriptable? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var list = new TargetEditorScriptable();
        foreach (var node in root.Children)
        {
            // The fallbacks describe a Destroy target with a manual count. The asset's
            // "endsWithBoard" key fills CanSwithSublevel.
            list.targets.Add(new TargetContainer(
                node["name"] ?? "", node.Read(file, "action", CollectingTypes.Destroy), node.Read(file, "count", SetCount.Manually),
                node.Read(file, "endsWithBoard", false)));
        }
        return list;
    }
}
