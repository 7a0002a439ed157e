namespace Engine;

public sealed partial class World
{
    /// <summary>The object at a path of names from the top, such as "world/env/Door"; inactive ones too.</summary>
    public SceneObject? Find(string path)
    {
        var end = path.IndexOf('/');
        var name = end < 0 ? path : path[..end];
        foreach (var root in Roots)
            if (root.Name == name && (end < 0 ? root : root.Find(path[(end + 1)..])) is { } found) return found;
        return null;
    }

    /// <summary>The first object with a name anywhere, depth first, inactive ones too.</summary>
    public SceneObject? FindByName(string name)
    {
        foreach (var root in Roots)
            if ((root.Name == name ? root : root.FindBelow(name)) is { } found) return found;
        return null;
    }

    /// <summary>The first component of a type, derived types included.</summary>
    public T? FindFirst<T>(bool inactiveToo = false) where T : class
    {
        foreach (var root in Roots)
            if (root.GetBelow<T>(inactiveToo) is { } found) return found;
        return null;
    }

    /// <summary>All components of a type, derived types included.</summary>
    public List<T> FindAll<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        foreach (var root in Roots) root.CollectBelow(found, inactiveToo);
        return found;
    }

    /// <summary>All active objects with a tag.</summary>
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
