using Engine;

namespace Client.Tests;

public sealed class ContentTests
{
    /// <summary>Reads every file as what it is, and everything that the files name.</summary>
    [Fact]
    public void All_content_fits()
    {
        ComponentType.Register(typeof(UIRoot).Assembly);
        using var world = new World();
        using var _ = world.Enter();
        var errors = new List<string>();
        world.Assets.Faulty += error => errors.Add(error.ToString());
        var source = new FolderSource(Stage.ContentFolder);
        world.Assets.Add(source);
        foreach (var path in source.Paths)
            if (TypeOf(path) is { } type && (!world.Assets.TryFind(path, type, out var asset) || asset is null)) errors.Add($"{path} can't be read.");
        Assert.True(errors.Count == 0, string.Join("\n", errors));
    }

    private static Type? TypeOf(string path)
    {
        if (path.Contains("/Theme/Parts/", StringComparison.Ordinal)) return null;
        if (path.EndsWith(".prefab", StringComparison.Ordinal)) return typeof(Template);
        if (!path.EndsWith(".xml", StringComparison.Ordinal)) return null;
        var text = File.ReadAllText(System.IO.Path.Combine(Stage.ContentFolder, path["Assets/".Length..]));
        return System.Xml.Linq.XElement.Parse(text).Name.LocalName switch
        {
            "theme" => typeof(Theme),
            "controller" => typeof(AnimationController),
            "clip" => typeof(AnimationClip),
            "mesh" => typeof(Mesh),
            "sound" => typeof(SoundClip),
            "sprite" => typeof(Sprite),
            _ => typeof(Template),
        };
    }
}
