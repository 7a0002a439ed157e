namespace Engine;

public sealed partial class World
{
    /// <summary>Finds an object by its path from the top level, such as "world/env/Door". Inactive objects are found, too.</summary>
    public SceneObject? Find(string path)
    {
        var end = path.IndexOf('/');
        var name = end < 0 ? path : path[..end];
        foreach (var root in Roots)
            if (root.Name == name && (end < 0 ? root : root.Find(path[(end + 1)..])) is { } found) return found;
        return null;
    }

    /// <summary>Finds the first object with this name anywhere in the world. Inactive objects are found, too.</summary>
    public SceneObject? FindByName(string name)
    {
        foreach (var root in Roots)
            if ((root.Name == name ? root : root.FindBelow(name)) is { } found) return found;
        return null;
    }

    /// <summary>Returns the first component of a type or a derived type in the world, or null.</summary>
    public T? FindFirst<T>(bool inactiveToo = false) where T : class
    {
        foreach (var root in Roots)
            if (root.GetBelow<T>(inactiveToo) is { } found) return found;
        return null;
    }

    /// <summary>Returns all components of a type or a derived type in the world.</summary>
    public List<T> FindAll<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        foreach (var root in Roots) root.CollectBelow(found, inactiveToo);
        return found;
    }

    /// <summary>Returns all active objects with this tag.</summary>
    public List<SceneObject> FindTagged(string tag)
    {
        var found = new List<SceneObject>();
        foreach (var root in Roots) Collect(root);
        return found;

        void Collect(SceneObject at)
        {
            if (!at.IsActiveInTree) return;
            if (at.Tag == tag) found.Add(at);
            foreach (var child in at.ChildList) Collect(child);
        }
    }
}
