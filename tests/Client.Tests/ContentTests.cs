/*
 * Checks the game's content against the code that uses it. One test loads the content files as the
 * type that GetAssetType finds for them, and collects the errors. The other gathers asset paths
 * from the tables and the client's code, and routes from the client's code, and looks them up
 * among the content files and the server's route attributes. Both collect their findings first and
 * fail once with the whole list.
 */
using System.Text.RegularExpressions;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.System.Pool;
using Mellowfig.Scripts.TargetScripts;

namespace Client.Tests;

public sealed partial class ContentTests
{
    /// <summary>
    /// The code lies next to the content folder, and the tests read it as text.
    /// </summary>
    internal static readonly string SourceFolder = Path.GetFullPath(Path.Combine(Stage.ContentFolder, "../src"));

    [Fact]
    public void Content_files_load_without_errors()
    {
        // Component types must be registered before the loading starts, because the content refers
        // to them by name.
        ComponentType.Register(typeof(UIRoot).Assembly);
        using var world = new World();
        using var _ = world.Enter();
        var errors = new List<string>();
        // The loader reports some errors through this event while it still returns an asset, so
        // they are collected in addition to the failed lookups.
        world.Assets.ErrorFound += error => errors.Add(error.ToString());
        var source = new FolderSource(Stage.ContentFolder);
        world.Assets.Add(source);
        foreach (var path in source.Paths)
        {
            if (GetAssetType(source, path) is not { } type) continue;
            if (!world.Assets.FindIfAssetType(path, type, out var asset) || asset is null) errors.Add($"{path} can't be read.");
            else if (asset is Template template)
                errors.AddRange(
                    FindMissingAnimationTargets(template.Original).Select(missing => $"{path}: {missing}, which is not there."));
        }
        Assert.True(errors.Count == 0, string.Join("\n", errors.Distinct()));
    }

    [Fact]
    public void Assets_and_server_routes_used_by_the_client_exist()
    {
        var assetPaths = new FolderSource(Stage.ContentFolder).Paths.ToList();
        // Routes are compared exactly, whereas asset paths may differ in case.
        var serverRoutes = FindTextsInCode("Server", ServerRoutePattern()).Select(route => route.Text).ToHashSet();
        var assets = TableChecker.FindAssetPaths(LoadTables())
            .Select(asset => (Place: $"{asset.Table}:{asset.Line}", Text: asset.Path))
            .Concat(FindTextsInCode("Client", AssetPathPattern()));
        var missing = assets.Where(reference => !AssetExists(reference.Text, assetPaths))
            .Concat(FindTextsInCode("Client", ClientRoutePattern()).Where(route => !serverRoutes.Contains(route.Text)))
            .Select(reference => $"{reference.Place}: {reference.Text} is missing.").Distinct().ToList();
        Assert.True(missing.Count == 0, string.Join("\n", missing));
    }

    /// <summary>
    /// Finds only paths that stand in one literal and end in a file extension. A path joined from
    /// several literals isn't checked.
    /// </summary>
    [GeneratedRegex("\"(Assets/[^\"]*\\.\\w+)\"")]
    private static partial Regex AssetPathPattern();

    /// <summary>
    /// Matches calls whose name starts with Ask, Tell or Send and whose first argument is a literal
    /// with a dot, such as SendRequest&lt;SCPing&gt;("gateway.connector.ping". A route passed in a
    /// variable isn't checked.
    /// </summary>
    [GeneratedRegex("\\b(?:Ask|Tell|Send)\\w*(?:<[^(]*>)?\\(\\s*\"([A-Za-z_]+\\.[A-Za-z_.]+)\"")]
    private static partial Regex ClientRoutePattern();

    [GeneratedRegex("\\[Route\\(\"([\\w.]+)\"")]
    private static partial Regex ServerRoutePattern();

    /// <summary>
    /// Works on text that has gone through Regex.Escape, which puts a backslash before the opening
    /// brace but leaves the closing one as it is.
    /// </summary>
    [GeneratedRegex("\\\\{.*?}")]
    private static partial Regex PlaceholderPattern();

    /// <summary>Returns whether an asset exists. Placeholders such as {id} match any text.</summary>
    private static bool AssetExists(string path, List<string> assetPaths)
    {
        if (!path.Contains('{')) return assetPaths.Contains(path, StringComparer.OrdinalIgnoreCase);
        // For example, "Assets/Icons/{id}.png" becomes "^Assets/Icons/.+\.png$". One matching file
        // is enough, and the placeholder must stand for at least one character.
        var pattern = new Regex($"^{PlaceholderPattern().Replace(Regex.Escape(path), ".+")}$", RegexOptions.IgnoreCase);
        return assetPaths.Exists(pattern.IsMatch);
    }

    internal static TableSet LoadTables()
    {
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Stage.ContentFolder, kind.AssetPath["Assets/".Length..])), strict: true);
        return tables;
    }

    /// <summary>Returns all texts in a project's code that match the pattern, with the name of their source file.</summary>
    private static IEnumerable<(string Place, string Text)> FindTextsInCode(string projectName, Regex pattern) =>
        from file in Directory.EnumerateFiles(Path.Combine(SourceFolder, projectName), "*.cs", SearchOption.AllDirectories)
        from match in pattern.Matches(File.ReadAllText(file))
        select (Path.GetFileName(file), match.Groups[1].Value);

    /// <summary>
    /// Searches inactive objects too, since they can be switched on later. Disabled animators and
    /// those without a controller yield nothing.
    /// </summary>
    private static IEnumerable<string> FindMissingAnimationTargets(SceneObject root) =>
        root.GetAllBelow<Animator>(inactiveToo: true)
            .Where(animator => animator.Enabled)
            .SelectMany(animator => animator.Controller?.FindMissingTargets(animator.Object) ?? []);

    /// <summary>
    /// Returns null for files that the loading test should skip. Prefabs are known by their
    /// extension, and the other files by their root element.
    /// </summary>
    internal static Type? GetAssetType(FolderSource source, string path)
    {
        if (path.Contains("/Parts/", StringComparison.Ordinal)) return null;
        if (path.EndsWith(".prefab", StringComparison.OrdinalIgnoreCase)) return typeof(Template);
        source.TryRead(path, out var bytes);
        // Content that doesn't start with "<" after white space and a byte order mark isn't XML,
        // such as a picture or a JSON table.
        if (!bytes.Span.TrimStart(" \t\r\n\uFEFF"u8).StartsWith("<"u8)) return null;
        // An unknown root element counts as a template, so a new asset kind needs its own entry
        // here to be loaded as its own type.
        return System.Xml.Linq.XElement.Load(new MemoryStream(bytes.ToArray())).Name.LocalName switch
        {
            "theme" => typeof(Theme),
            "controller" => typeof(AnimationController),
            "clip" => typeof(AnimationClip),
            "mesh" => typeof(Mesh),
            "sound" => typeof(SoundClip),
            "sprite" or "icon" => typeof(Sprite),
            "level" => typeof(LevelContainer),
            "targetKinds" => typeof(TargetEditorScriptable),
            "targets" => typeof(TargetLevel),
            "pool" => typeof(PoolerScriptable),
            "boardRules" => typeof(AdditionalSettings),
            _ => typeof(Template),
        };
    }
}
