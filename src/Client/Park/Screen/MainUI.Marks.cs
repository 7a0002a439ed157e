/*
 * Keeps one icon per usable object in a map, whose icons OnAfterFrame places one after another,
 * each avoiding the positions that earlier ones added to iconPositions.
 */
namespace Client;

/// <summary>The icons above objects that the player can use.</summary>
public sealed partial class MainUI
{
    private readonly Dictionary<SceneObject, InteractiveTip> interactiveTipMap = [];
    private readonly List<Vector2> iconPositions = [];

    public void AddInteractiveTip(SceneObject target, string itemType)
    {
        if (interactiveTipMap.ContainsKey(target)
            || ResourceManager.Instance.LoadSceneObject(UIDef.UIInteractiveTip)?.Get<InteractiveTip>() is not { } tip) return;
        tip.InitData(target, itemType, interactiveTipLayer);
        interactiveTipMap.Add(target, tip);
        // The list still holds the positions from the last OnAfterFrame, so the new icon avoids
        // those at once.
        tip.UpdateStateAndPosition(iconPositions);
    }

    public void RemoveInteractiveTip(SceneObject target)
    {
        if (interactiveTipMap.Remove(target, out var tip)) Util.DestroySceneObject(tip);
    }

    public InteractiveTip? GetInteractiveTip(SceneObject target) => interactiveTipMap.GetValueOrDefault(target);

    public void ClearSceneItems()
    {
        foreach (var tip in interactiveTipMap.Values) Util.DestroySceneObject(tip);
        // Without this, OnAfterFrame would go on updating destroyed icons.
        interactiveTipMap.Clear();
    }
}
