namespace Mellowfig.Scripts.Items;

/// <summary>A piece or square at which a flying marmalade, a special piece, can aim.</summary>
public interface IMarmaladeTargetable
{
    /// <summary>The flying marmalade that aims at this piece or square, or null.</summary>
    SceneObject? GetMarmaladeTarget { get; set; }

    SceneObject GetSceneObject { get; }

    Item? GetItem { get; }
}
