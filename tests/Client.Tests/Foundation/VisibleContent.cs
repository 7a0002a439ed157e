using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// What a player sees on the screen, in its order: words as they are, pictures by the names of their files, and of the boxes behind them
/// those whose colour tells something.
/// </summary>
internal static class VisibleContent
{
    private static readonly HashSet<string> TellingBoxes =
    [
        "card-chosen", "cover", "frame", "head", "head-blue", "head-gold", "page-chosen", "row", "shine", "side-blue", "side-red",
        "stone-black", "stone-white", "time",
    ];

    /// <param name="inside">One part of the screen; none for all of it.</param>
    public static string Of(World world, Component? inside = null)
    {
        using var _ = world.Enter();
        return string.Join('|', Parts(world, inside).Select(part => part.Word));
    }

    /// <summary>The same one by one.</summary>
    public static IEnumerable<(UIVisual Part, string Word)> Parts(World world, Component? inside = null)
    {
        var names = new Dictionary<Sprite, string>();
        foreach (var ((path, _), asset) in Known(world.Assets))
            if (asset is Sprite sprite) names[sprite] = Path.GetFileNameWithoutExtension(path);
        var parts = inside is null ? world.FindAll<UIVisual>() : inside.Object.GetAllBelow<UIVisual>();
        return parts.Where(part => part.Color.A > 0 && IsShown(part.Object)).Select(part => (part, Tell(part)))
            .Where(part => part.Item2.Length > 0);

        string Tell(UIVisual part) => part switch
        {
            Text text => text.Value.ReplaceLineEndings(" "),
            Image { Fill: > 0, Sprite: { } sprite } => names.GetValueOrDefault(sprite, ""),
            Image { Fill: > 0, Style: var style } when TellingBoxes.Contains(style) => style,
            _ => "",
        };
    }

    /// <summary>It is there, and has neither faded nor shrunk away.</summary>
    public static bool IsShown(SceneObject? thing) =>
        thing is null || (thing.IsActive && thing.Transform.LocalScale.X != 0 && thing.Get<AlphaGroup>() is not { Alpha: 0 }
            && IsShown(thing.Parent));

    /// <param name="expected">A star stands for anything.</param>
    public static bool Fits(string expected, string seen) => Regex.IsMatch(seen, $"^{Regex.Escape(expected).Replace("\\*", ".*")}$");

    public static void Matches(string expected, string seen) =>
        Assert.True(Fits(expected, seen), $"Expected: {expected}\nSeen:     {seen}");

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "read")]
    private static extern ref Dictionary<(string Path, Type Type), object?> Known(Assets assets);
}
