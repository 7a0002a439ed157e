namespace Engine;

/// <summary>Copies objects with everything below them.</summary>
public sealed partial class SceneObject
{
    /// <summary>Copies the object and everything below it. References between the copied objects point to the copies.</summary>
    /// <param name="parent">The copy's parent, or null for the top level of the world.</param>
    /// <param name="keepPlace">Whether the copy keeps its position, rotation and size in the world, instead of those relative to its
    /// parent.</param>
    public SceneObject CopyTo(SceneObject? parent, bool keepPlace = false)
    {
        var copy = CopyTree(parent?.World ?? World.Current);
        CopySettingsToCopy();
        ClearCopyReferences();
        if (keepPlace)
        {
            var (position, rotation, scale) = (Transform.Position, Transform.Rotation, Transform.Scale);
            copy.Parent = parent;
            copy.Transform.SetWorldTransform(position, rotation, scale);
        }
        copy.EnterWorld(parent);
        return copy;
    }

    /// <summary>Copies all children to the top level of a world. References between the children point to the copies.</summary>
    internal void CopyChildrenTo(World world)
    {
        var copy = CopyTree(world);
        CopySettingsToCopy();
        ClearCopyReferences();
        foreach (var child in copy.children) child.EnterWorld(null);
    }

    private SceneObject CopyTree(World? world)
    {
        var copy = new SceneObject(Name, world) { Tag = Tag, Layer = Layer, isActive = isActive };
        copy.Transform.CopyLocalTransformFrom(Transform);
        Copy = copy;
        // Leave out components and children that are being destroyed. If the whole object is being destroyed, copy them all, because the
        // copy would otherwise be empty.
        foreach (var component in components)
            if (!component.IsDying || IsDying) component.Copy = copy.AddWithoutHooks(component.Type);
        foreach (var child in children)
            if (!child.IsDying || IsDying) copy.AddWithoutHooks(child.CopyTree(world));
        return copy;
    }

    private void CopySettingsToCopy()
    {
        foreach (var component in components)
            if (component.Copy is { } copy)
            {
                component.Type.CopySettings(component, copy);
                if (!component.Enabled) copy.Enabled = false;
            }
        foreach (var child in children)
            if (child.Copy is not null) child.CopySettingsToCopy();
    }

    private void ClearCopyReferences()
    {
        Copy = null;
        foreach (var component in components) component.Copy = null;
        foreach (var child in children) child.ClearCopyReferences();
    }
}
