namespace Engine;

/// <summary>Finds components and other objects. All methods return null or an empty list if nothing matches.</summary>
public sealed partial class SceneObject
{
    /// <summary>
    /// The names of the object's parents and its own name, separated by "/". <see cref="World.Find(string)"/> finds the object by this
    /// path.
    /// </summary>
    public string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    /// <summary>Returns the first component of a type or a derived type on this object, or null.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found) return found;
        return null;
    }

    /// <summary>Returns the first component of a type on this object or anywhere below it, or null.</summary>
    public T? GetBelow<T>(bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && World is not null && !IsActiveInTree) return null;
        if (Get<T>() is { } own) return own;
        foreach (var child in children)
            if (child.GetBelow<T>(inactiveToo) is { } found) return found;
        return null;
    }

    /// <summary>Returns the first component of a type on this object or its nearest parent that has one, or null.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>Returns all components of a type on this object and everything below it.</summary>
    public List<T> GetAllBelow<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        CollectBelow(found, inactiveToo);
        return found;
    }

    /// <summary>Finds an object below this one by its path, such as "body/head". Inactive objects are found, too.</summary>
    public SceneObject? Find(string path)
    {
        var rest = path.AsSpan();
        var at = this;
        while (!rest.IsEmpty)
        {
            var end = rest.IndexOf('/');
            var name = end < 0 ? rest : rest[..end];
            rest = end < 0 ? default : rest[(end + 1)..];
            at = at.FindChild(name);
            if (at is null) return null;
        }
        return at;
    }

    /// <summary>Finds the first object with this name anywhere below this one. Inactive objects are found, too.</summary>
    public SceneObject? FindBelow(string name)
    {
        foreach (var child in children)
        {
            if (child.Name == name) return child;
            if (child.FindBelow(name) is { } found) return found;
        }
        return null;
    }

    internal void CollectBelow<T>(List<T> results, bool inactiveToo) where T : class
    {
        if (!inactiveToo && World is not null && !IsActiveInTree) return;
        foreach (var component in components)
            if (component is T found) results.Add(found);
        foreach (var child in children) child.CollectBelow(results, inactiveToo);
    }

    private SceneObject? FindChild(ReadOnlySpan<char> name)
    {
        foreach (var child in children)
            if (name.SequenceEqual(child.Name)) return child;
        return null;
    }
}
