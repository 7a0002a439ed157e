namespace Client;

/// <summary>Finds and visits all descendants of an object. Parents are visited before their children.</summary>
public static class SceneObjectVisitor
{
    public static SceneObject? FindDirectChild(this SceneObject thing, string name)
    {
        foreach (var child in thing.Children)
            if (child.Name == name) return child;
        return null;
    }

    public static SceneObject? FindChild(this SceneObject? thing, string name) => thing.IsAlive() ? thing.FindBelow(name) : null;

    public static SceneObject? FindChildInCondition(this SceneObject? thing, Func<SceneObject, bool> condition)
    {
        if (!thing.IsAlive()) return null;
        foreach (var child in thing.Children)
            if ((condition(child) ? child : child.FindChildInCondition(condition)) is { } found) return found;
        return null;
    }

    public static void FindChildren(this SceneObject? thing, string name, List<SceneObject> list) =>
        thing.FindChildrenInCondition(list, child => child.Name == name);

    public static void FindChildrenInCondition(this SceneObject? thing, List<SceneObject> list, Func<SceneObject, bool> condition)
    {
        if (!thing.IsAlive()) return;
        thing.VisitChildren(child =>
        {
            if (condition(child)) list.Add(child);
        });
    }

    public static void VisitChildren(this SceneObject thing, Action<SceneObject> action)
    {
        foreach (var child in thing.Children)
        {
            action(child);
            child.VisitChildren(action);
        }
    }

    /// <summary>Destroys all children at the end of the frame.</summary>
    public static void RemoveAllChildren(this SceneObject thing)
    {
        foreach (var child in thing.Children) child.Destroy();
    }

    public static void RemoveAllChildrenImmediate(this SceneObject thing)
    {
        while (thing.Children.Count > 0) thing.Children[^1].DestroyNow();
    }

    public static void SmartSetActive(this SceneObject thing, bool active) => thing.IsActive = active;

    /// <summary>Returns the first component of a type below an object, or null. The object's own components are ignored.</summary>
    public static T? FindComponentInChildren<T>(this SceneObject? thing) where T : class =>
        thing.FindChildInCondition(child => child.Get<T>() is not null)?.Get<T>();

    /// <summary>Spins a UI object around its centre. Call this in every frame.</summary>
    /// <param name="speed">Degrees per second.</param>
    internal static void Spin(this SceneObject thing, float speed) =>
        thing.Transform.LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.UnitZ, speed * thing.World.Time.Delta * Angle.ToRadians);
}
