using System.Numerics;

namespace Engine;

/// <summary>Finds buttons as a player does: by what is written on them, where they can be pressed.</summary>
public static class ButtonSearch
{
    /// <summary>What answers the pointer and has this name or these words on it.</summary>
    public static SceneObject? Find(World world, string what) => Find(world, thing => thing.Name == what || HasWords(thing, what));

    /// <summary>What answers the pointer and fits: when there are several the one that can be pressed, or at least is shown.</summary>
    public static SceneObject? Find(World world, Predicate<SceneObject> fits)
    {
        var fitting = All(world).Where(thing => fits(thing)).ToList();
        return fitting.FindLast(thing => WhyNot(thing) is null)
            ?? fitting.FindLast(thing => thing.IsActiveInTree)
            ?? fitting.LastOrDefault();
    }

    /// <summary>Words on a button within it are that button's own.</summary>
    public static bool HasWords(SceneObject thing, string words) =>
        thing.GetAllBelow<Text>(inactiveToo: !thing.IsActiveInTree).Exists(
            text => text.Value == words && (!thing.IsActiveInTree || Holder(text.Object) == thing));

    /// <summary>All that answers the pointer in the windows, also what is hidden.</summary>
    public static IEnumerable<SceneObject> All(World world) =>
        world.FindAll<Component>(inactiveToo: true)
            .Where(IsPressed)
            .Select(component => component.Object)
            .Where(thing => thing.Get<UIRect>() is not null)
            .Distinct();

    public static Vector2 Middle(SceneObject thing)
    {
        var rect = thing.Get<UIRect>()!;
        return rect.ToSurface(rect.Corner + rect.Actual / 2);
    }

    /// <summary>Why a player can't press a thing; none when they can.</summary>
    public static string? WhyNot(SceneObject thing)
    {
        if (!thing.IsActiveInTree) return "it isn't shown";
        if (thing.Get<Button>() is { IsInteractable: false }
            || thing.Get<Toggle>() is { IsInteractable: false }
            || thing.Get<InputField>() is { IsInteractable: false })
            return "it takes no press now";
        for (var at = thing; at is not null; at = at.Parent)
            if (at.Get<AlphaGroup>() is { Alpha: 0 }) return "it can't be seen";
        var (place, world) = (Middle(thing), thing.World);
        if (place.X < 0 || place.Y < 0 || place.X > world.Surface.Width || place.Y > world.Surface.Height) return "it is off the screen";
        if (world.Ui.Find(place) is not { } met) return "the pointer goes through it";
        return met.IsBelow(thing) && (Holder(thing) != thing || Holder(met) == thing) ? null : $"\"{met.Path}\" lies over it";
    }

    /// <summary>Whether a thing, or something on it, answers presses.</summary>
    internal static bool TakesPresses(SceneObject thing) => thing.GetAllBelow<Component>(inactiveToo: true).Exists(IsPressed);

    private static bool IsPressed(Component component) => component is IPointerClick or IPointerDown;

    /// <summary>Who hears of a press on a thing.</summary>
    private static SceneObject? Holder(SceneObject thing)
    {
        for (var at = thing; at is not null; at = at.Parent)
            if (at.Components.Any(component => component.IsRunning && IsPressed(component))) return at;
        return null;
    }
}
