namespace Engine;

/// <summary>Looking things up. What is missing gives none, never an exception.</summary>
public sealed partial class SceneObject
{
    /// <summary>The names from the top of the world to this object, as <see cref="World.Find(string)"/> takes them.</summary>
    public string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    /// <summary>The first component of a type, derived types included.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found) return found;
        return null;
    }

    /// <summary>The first component of a type on this object or below it, depth first.</summary>
    public T? GetBelow<T>(bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && World is not null && !IsActiveInTree) return null;
        if (Get<T>() is { } own) return own;
        foreach (var child in children)
            if (child.GetBelow<T>(inactiveToo) is { } found) return found;
        return null;
    }

    /// <summary>The first component of a type on this object or the nearest object above it.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>All components of a type on this object and below it, depth first.</summary>
    public List<T> GetAllBelow<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        CollectBelow(found, inactiveToo);
        return found;
    }

    /// <summary>The object at a path of child names, inactive ones too.</summary>
    public SceneObject? Find(string path)
    {
        var rest = path.AsSpan();
        var at = this;
        while (!rest.IsEmpty)
        {
            var end = rest.IndexOf('/');
            var name = end < 0 ? rest : rest[..end];
            rest = end < 0 ? default : rest[(end + 1)..];
            at = at.Child(name);
            if (at is null) return null;
        }
        return at;
    }

    /// <summary>The first object below this one with a name, depth first, inactive ones too.</summary>
    public SceneObject? FindBelow(string name)
    {
        foreach (var child in children)
        {
            if (child.Name == name) return child;
            if (child.FindBelow(name) is { } found) return found;
        }
        return null;
    }

    internal void CollectBelow<T>(List<T> into, bool inactiveToo) where T : class
    {
        if (!inactiveToo && World is not null && !IsActiveInTree) return;
        foreach (var component in components)
            if (component is T found) into.Add(found);
        foreach (var child in children) child.CollectBelow(into, inactiveToo);
    }

    private SceneObject? Child(ReadOnlySpan<char> name)
    {
        foreach (var child in children)
            if (name.SequenceEqual(child.Name)) return child;
        return null;
    }
}
