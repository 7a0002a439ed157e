namespace Engine;

/// <summary>A tree of objects read from a content file, ready to be copied into a world.</summary>
public sealed class Template : IAsset<Template>
{
    private readonly SceneObject original;

    private Template(SceneObject original) => this.original = original;

    /// <summary>The tree itself, for those who only look: a checker, a size.</summary>
    public SceneObject Original => original;

    public static Template? Read(AssetFile file) => TemplateReader.Read(file) is { } original ? new Template(original) : null;

    /// <summary>Makes a copy in the current world, as it stands in the file. Its create and enable hooks run inside this call.</summary>
    public SceneObject Make(SceneObject? parent = null) => original.CopyTo(parent);
}
