using System.Numerics;

namespace Engine;

/// <summary>Finds buttons as a player does: by what is written on them, where they can be pressed.</summary>
public static class ButtonSearch
{
    /// <summary>What answers clicks and has this name or these words on it; the one that can be pressed when there are several.</summary>
    public static SceneObject? Find(World world, string what)
    {
        var fitting = All(world).Where(thing => thing.Name == what || thing.GetAllBelow<Text>().Exists(text => text.Value == what)).ToList();
        return fitting.FindLast(thing => WhyNot(thing) is null) ?? fitting.LastOrDefault();
    }

    /// <summary>All that answers clicks in the windows, also what can't be pressed.</summary>
    public static IEnumerable<SceneObject> All(World world) =>
        world.FindAll<IPointerClick>().OfType<Component>().Select(component => component.Object).Where(thing => thing.Get<UIRect>() is not null);

    public static Vector2 Middle(SceneObject thing)
    {
        var rect = thing.Get<UIRect>()!;
        return rect.ToSurface(rect.Corner + rect.Actual / 2);
    }

    /// <summary>Why a player can't press a thing; none when they can.</summary>
    public static string? WhyNot(SceneObject thing)
    {
        if (!thing.IsActiveInTree) return "it can't be seen";
        if (thing.Get<Button>() is { IsInteractable: false }) return "it is pale and takes no press";
        var (place, world) = (Middle(thing), thing.World);
        if (place.X < 0 || place.Y < 0 || place.X > world.Surface.Width || place.Y > world.Surface.Height) return "it is off the screen";
        var met = world.Ui.Find(place);
        for (var at = met; at is not null; at = at.Parent)
            if (at == thing) return null;
        return met is null ? "the pointer goes through it" : $"\"{PathOf(met)}\" lies over it";
    }

    private static string PathOf(SceneObject thing) => thing.Parent is { } parent ? $"{PathOf(parent)}/{thing.Name}" : thing.Name;
}
