using System.Numerics;

namespace Engine;

/// <summary>Finds buttons and other controls by their text, and checks whether the player can press them.</summary>
public static class ButtonSearch
{
    /// <summary>Returns the control that has this name or shows this text, or null.</summary>
    public static SceneObject? Find(World world, string what) => Find(world, thing => thing.Name == what || HasWords(thing, what));

    /// <summary>
    /// Returns the control that meets a condition, or null. If there are several, it prefers one that the player can press, and then one
    /// that is visible.
    /// </summary>
    public static SceneObject? Find(World world, Predicate<SceneObject> fits)
    {
        var fitting = All(world).Where(thing => fits(thing)).ToList();
        return fitting.FindLast(thing => WhyNot(thing) is null)
            ?? fitting.FindLast(thing => thing.IsActiveInTree)
            ?? fitting.LastOrDefault();
    }

    /// <summary>Returns whether a control shows this text. The text of another button inside the control doesn't count.</summary>
    public static bool HasWords(SceneObject thing, string words) =>
        thing.GetAllBelow<Text>(inactiveToo: !thing.IsActiveInTree).Exists(
            text => text.Value == words && (!thing.IsActiveInTree || Holder(text.Object) == thing));

    /// <summary>Returns all controls in the UI that react to presses, including hidden ones.</summary>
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

    /// <summary>Returns the reason why the player can't press a control, or null if they can.</summary>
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

    /// <summary>Returns whether an object or anything below it reacts to presses.</summary>
    internal static bool TakesPresses(SceneObject thing) => thing.GetAllBelow<Component>(inactiveToo: true).Exists(IsPressed);

    private static bool IsPressed(Component component) => component is IPointerClick or IPointerDown;

    /// <summary>
    /// Returns the object that handles presses on another one. It is the object itself or its nearest parent that can, or null.
    /// </summary>
    private static SceneObject? Holder(SceneObject thing)
    {
        for (var at = thing; at is not null; at = at.Parent)
            if (at.Components.Any(component => component.IsRunning && IsPressed(component))) return at;
        return null;
    }
}
