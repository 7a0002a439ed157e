/*
 * Turns the nodes of a parsed content file into named Style objects, which painting code then
 * looks up by name. Nodes are read from top to bottom, so a style can build only on one that is
 * already stored. Mistakes are reported to the file, and reading goes on with the next attribute
 * or node.
 */
using System.Reflection;

namespace Engine;

/// <summary>The named styles of boxes and text. All windows use them, so that they look alike.</summary>
public sealed class Theme : IAsset<Theme>
{
    public const string Path = "Assets/Theme/theme";

    /// <summary>
    /// The property names of Style are the setting names, in any case, so renaming a property there
    /// breaks theme files that use it.
    /// </summary>
    private static readonly Dictionary<string, PropertyInfo> Settings =
        typeof(Style).GetProperties().ToDictionary(property => property.Name, StringComparer.OrdinalIgnoreCase);

    private readonly Dictionary<string, Style> styles = [];

    public static Theme Empty { get; } = new();

    public static Theme? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var theme = new Theme();
        foreach (var node in root.Children) theme.AddStyle(node, file);
        return theme;
    }

    /// <summary>Returns the style with this name, or a plain one if there is none.</summary>
    public Style FindStyle(string name) => styles.GetValueOrDefault(name) ?? Plain;

    /// <summary>
    /// Failed lookups share this one instance, so callers must not change the style they receive.
    /// </summary>
    private static Style Plain { get; } = new();

    private void AddStyle(ContentNode node, AssetFile file)
    {
        var style = new Style();
        if (node["like"] is { } like)
        {
            // Copying keeps the settings read below from changing the inherited style.
            if (styles.TryGetValue(like, out var known)) style = known.Copy();
            else file.ReportError(node, $"there is no style \"{like}\" above this one.");
        }
        foreach (var attribute in node.Attributes)
        {
            if (attribute.Name is "name" or "like") continue;
            if (!Settings.TryGetValue(attribute.Name, out var setting)) file.ReportError(attribute, "a style has no such setting.");
            else if (attribute.TryRead(file, setting.PropertyType, out var value)) setting.SetValue(style, value);
        }
        // A repeated name replaces the earlier style, but copies already made from it keep its
        // values.
        if (node["name"] is { } name) styles[name] = style;
        else file.ReportError(node, "a style needs a name.");
    }
}
