namespace Engine;

/// <summary>A tree of objects from a content file. The game creates copies of it.</summary>
public sealed class Template : IAsset<Template>
{
    private readonly SceneObject original;

    private Template(SceneObject original) => this.original = original;

    /// <summary>The original objects, for code that only inspects them. They don't belong to a world.</summary>
    public SceneObject Original => original;

    public static Template? Read(AssetFile file) => TemplateReader.Read(file) is { } original ? new Template(original) : null;

    /// <summary>Copies the template's objects into the current world, and starts their components.</summary>
    public SceneObject CreateObject(SceneObject? parent = null) => original.CopyTo(parent);
}
