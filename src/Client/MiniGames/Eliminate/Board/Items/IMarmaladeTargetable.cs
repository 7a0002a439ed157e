namespace Mellowfig.Scripts.Items;

/// <summary>A possible target for flying marmalades, which are special pieces.</summary>
public interface IMarmaladeTargetable
{
    /// <summary>The flying marmalade that aims at this piece or square, or null.</summary>
    SceneObject? GetMarmaladeTarget { get; set; }

    SceneObject GetSceneObject { get; }

    Item? GetItem { get; }
}
