namespace Mellowfig.Scripts.Items;

/// <summary>What a marmalade's flight may aim at.</summary>
public interface IMarmaladeTargetable
{
    /// <summary>The flight that aims at it.</summary>
    SceneObject? GetMarmaladeTarget { get; set; }

    SceneObject GetSceneObject { get; }

    Item? GetItem { get; }
}
