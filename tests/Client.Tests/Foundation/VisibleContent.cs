using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>Describes what a player sees on the screen, such as texts, pictures and coloured boxes.</summary>
internal static class VisibleContent
{
    private static readonly HashSet<string> MeaningfulBoxStyles =
    [
        "card-chosen", "cover", "frame", "head", "head-blue", "head-gold", "page-chosen", "row", "shine", "side-blue", "side-red",
        "stone-black", "stone-white", "time",
    ];

    /// <summary>Returns the descriptions of all visible parts, separated by |.</summary>
    /// <param name="inside">The part of the screen to describe, or null for the whole screen.</param>
    public static string Describe(World world, Component? inside = null)
    {
        using var _ = world.Enter();
        return string.Join('|', DescribeParts(world, inside).Select(part => part.Word));
    }

    /// <summary>Returns each visible part of the screen with its description.</summary>
    public static IEnumerable<(UIVisual Part, string Word)> DescribeParts(World world, Component? inside = null)
    {
        var names = new Dictionary<Sprite, string>();
        foreach (var ((path, _), asset) in GetLoadedAssets(world.Assets))
            if (asset is Sprite sprite) names[sprite] = Path.GetFileNameWithoutExtension(path);
        var parts = inside is null ? world.FindAll<UIVisual>() : inside.Object.GetAllBelow<UIVisual>();
        return parts.Where(part => part.Color.A > 0 && IsVisible(part.Object)).Select(part => (part, GetWord(part)))
            .Where(part => part.Item2.Length > 0);

        string GetWord(UIVisual part) => part switch
        {
            Text text => text.Value.ReplaceLineEndings(" "),
            Image { Fill: > 0, Sprite: { } sprite } => names.GetValueOrDefault(sprite, ""),
            Image { Fill: > 0, Style: var style } when MeaningfulBoxStyles.Contains(style) => style,
            _ => "",
        };
    }

    /// <summary>Returns whether the object and its parents are active, not transparent, and larger than zero.</summary>
    public static bool IsVisible(SceneObject? obj) =>
        obj is null || (obj.IsActive && obj.Transform.LocalScale.X != 0 && obj.Get<AlphaGroup>() is not { Alpha: 0 }
            && IsVisible(obj.Parent));

    /// <summary>Returns whether a text matches the expected one.</summary>
    /// <param name="expected">The expected text. An asterisk stands for any characters.</param>
    public static bool MatchesPattern(string expected, string actual) =>
        Regex.IsMatch(actual, $"^{Regex.Escape(expected).Replace("\\*", ".*")}$");

    public static void AssertMatches(string expected, string actual) =>
        Assert.True(MatchesPattern(expected, actual), $"Expected: {expected}\nSeen:     {actual}");

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "cache")]
    private static extern ref Dictionary<(string Path, Type Type), object?> GetLoadedAssets(Assets assets);
}
