using System.Numerics;

namespace Engine;

/// <summary>Finds buttons and other controls by their text, and checks whether the player can press them.</summary>
public static class ButtonSearch
{
    /// <summary>Returns the control that has this name or shows this text, or null.</summary>
    public static SceneObject? Find(World world, string nameOrText) =>
        Find(world, control => control.Name == nameOrText || HasText(control, nameOrText));

    /// <summary>
    /// Returns a control that meets a condition, or null. Controls that the player can press are preferred, then visible ones.
    /// </summary>
    public static SceneObject? Find(World world, Predicate<SceneObject> condition)
    {
        var fitting = FindAll(world).Where(control => condition(control)).ToList();
        return fitting.FindLast(control => GetPressObstacle(control) is null)
            ?? fitting.FindLast(control => control.IsActiveInTree)
            ?? fitting.LastOrDefault();
    }

    /// <summary>Returns whether a control shows this text. The text of another button inside the control doesn't count.</summary>
    public static bool HasText(SceneObject control, string words) =>
        control.GetAllBelow<Text>(inactiveToo: !control.IsActiveInTree).Exists(
            text => text.Value == words && (!control.IsActiveInTree || FindPressHandler(text.Object) == control));

    /// <summary>Returns all controls in the UI that react to presses, including hidden ones.</summary>
    public static IEnumerable<SceneObject> FindAll(World world) =>
        world.FindAll<Component>(inactiveToo: true)
            .Where(HandlesPresses)
            .Select(component => component.Object)
            .Where(control => control.Get<UIRect>() is not null)
            .Distinct();

    public static Vector2 Middle(SceneObject control)
    {
        var rect = control.Get<UIRect>()!;
        return rect.ToSurface(rect.Corner + rect.Actual / 2);
    }

    /// <summary>Returns the reason why the player can't press a control, or null if they can.</summary>
    public static string? GetPressObstacle(SceneObject control)
    {
        if (!control.IsActiveInTree) return "it isn't shown";
        if (control.Get<Button>() is { IsInteractable: false }
            || control.Get<Toggle>() is { IsInteractable: false }
            || control.Get<InputField>() is { IsInteractable: false })
            return "it takes no press now";
        for (var at = control; at is not null; at = at.Parent)
            if (at.Get<AlphaGroup>() is { Alpha: 0 }) return "it can't be seen";
        var (place, world) = (Middle(control), control.World);
        if (place.X < 0 || place.Y < 0 || place.X > world.Surface.Width || place.Y > world.Surface.Height) return "it is off the screen";
        if (world.Ui.FindObjectAt(place) is not { } topmost) return "the pointer goes through it";
        return topmost.IsPartOf(control) && (FindPressHandler(control) != control || FindPressHandler(topmost) == control)
            ? null : $"\"{topmost.Path}\" lies over it";
    }

    /// <summary>Returns whether an object or anything below it reacts to presses.</summary>
    internal static bool ReactsToPresses(SceneObject target) => target.GetAllBelow<Component>(inactiveToo: true).Exists(HandlesPresses);

    private static bool HandlesPresses(Component component) => component is IPointerClick or IPointerDown;

    /// <summary>Returns the object itself or its nearest parent that handles presses, or null if none does.</summary>
    private static SceneObject? FindPressHandler(SceneObject target)
    {
        for (var at = target; at is not null; at = at.Parent)
            if (at.Components.Any(component => component.IsRunning && HandlesPresses(component))) return at;
        return null;
    }
}
