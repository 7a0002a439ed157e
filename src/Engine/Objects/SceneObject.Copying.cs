namespace Engine;

/// <summary>Copies of whole trees: templates are copied into the world the same way as live rows are.</summary>
public sealed partial class SceneObject
{
    /// <summary>
    /// Copies the object with all below it into the current world. References inside the tree point into the copy,
    /// references to the outside are kept.
    /// </summary>
    /// <param name="parent">The copy's parent, none for the top of the world.</param>
    /// <param name="keepPlace">Keep the pose in the world; else the pose within the parent.</param>
    public SceneObject CopyTo(SceneObject? parent, bool keepPlace = false)
    {
        var copy = CopyTree(parent?.World ?? World.Current);
        CopySettings();
        ForgetCopies();
        if (keepPlace)
        {
            var (position, rotation, scale) = (Transform.Position, Transform.Rotation, Transform.Scale);
            copy.Parent = parent;
            copy.Transform.Place(position, rotation, scale);
        }
        copy.Enter(parent);
        return copy;
    }

    /// <summary>Copies all children at once, so that references between them hold, and puts them at the top of the world.</summary>
    internal void CopyChildrenTo(World world)
    {
        var copy = CopyTree(world);
        CopySettings();
        ForgetCopies();
        foreach (var child in copy.children) child.Enter(null);
    }

    private SceneObject CopyTree(World? world)
    {
        var copy = new SceneObject(Name, world) { Tag = Tag, Layer = Layer, isActive = isActive };
        copy.Transform.TakeLocal(Transform);
        Copy = copy;
        // What has been taken away is left out; but who copies a row of a list that is closing needs a whole one.
        foreach (var component in components)
            if (!component.IsDying || IsDying) component.Copy = copy.AddSilently(component.Type);
        foreach (var child in children)
            if (!child.IsDying || IsDying) copy.AddSilently(child.CopyTree(world));
        return copy;
    }

    private void CopySettings()
    {
        foreach (var component in components)
            if (component.Copy is { } copy)
            {
                component.Type.CopySettings(component, copy);
                if (!component.Enabled) copy.Enabled = false;
            }
        foreach (var child in children)
            if (child.Copy is not null) child.CopySettings();
    }

    private void ForgetCopies()
    {
        Copy = null;
        foreach (var component in components) component.Copy = null;
        foreach (var child in children) child.ForgetCopies();
    }
}
