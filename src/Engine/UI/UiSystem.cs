using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>The windows of one world: their layout, their looks, and which of them the pointer meets.</summary>
public sealed class UiSystem(World world)
{
    private readonly List<UICanvas> canvases = [];
    private readonly UiPainter painter = new(world);

    /// <summary>The styles by name, as the theme's file has them now.</summary>
    public Theme Theme { get; private set; } = Theme.Empty;

    public IReadOnlyList<UICanvas> Canvases => canvases;

    /// <summary>The pointer has clicked something that answers clicks.</summary>
    public event Action? Clicked;

    /// <summary>The button whose click has led to what runs right now, if any.</summary>
    public Button? Cause { get; private set; }

    internal List<Backdrop> Backdrops { get; } = [];

    /// <summary>Paints what lies behind all windows, from the surface's corner on to every side.</summary>
    /// <param name="scale">Pixels for one unit.</param>
    public void PaintBackdrop(SKCanvas canvas, float scale)
    {
        if (Backdrops.Count == 0) return;
        painter.Flood(canvas, Theme.Find(Backdrops[^1].Style), scale);
        canvas.Save();
        canvas.Scale(scale);
        Backdrops[^1].Paint(painter, canvas, world.Surface.Size, 1);
        canvas.Restore();
    }

    /// <summary>Paints all windows on a canvas of any kind.</summary>
    /// <param name="scale">Pixels for one unit.</param>
    public void Paint(SKCanvas canvas, float scale)
    {
        foreach (var one in canvases) painter.Paint(canvas, one, scale);
    }

    /// <summary>A point of the surface in the world, on the plane of the windows.</summary>
    public Vector3 ToWorld(Vector2 surface)
    {
        var size = world.Surface.Size;
        return new Vector3(surface - size / 2, 0) * (UICanvas.WorldHeight / size.Y);
    }

    public Vector2 ToSurface(Vector3 point)
    {
        var size = world.Surface.Size;
        return new Vector2(point.X, point.Y) * (size.Y / UICanvas.WorldHeight) + size / 2;
    }

    /// <summary>The topmost object that takes the pointer at a point of the surface.</summary>
    public SceneObject? Find(Vector2 point)
    {
        for (var i = canvases.Count - 1; i >= 0; i--)
            if (PointerSearch.Find(canvases[i].Object, point - world.Surface.Size / 2) is { } found) return found;
        return null;
    }

    /// <summary>
    /// Lays out all windows as if nothing were known of them. What then looks different was laid out wrongly before: a
    /// change that its rectangle was not told of.
    /// </summary>
    public void LayoutAnew()
    {
        foreach (var canvas in canvases) Forget(canvas.Object);
        Layout();
    }

    private static void Forget(SceneObject thing)
    {
        foreach (var component in thing.ComponentList)
        {
            if (component is UIRect rect) rect.Forget();
            else if (component is Text text) text.Forget();
        }
        foreach (var child in thing.ChildList) Forget(child);
    }

    /// <summary>Runs what follows from the click of a button.</summary>
    public void Run(Button? cause, Action deed)
    {
        var before = Cause;
        Cause = cause;
        try
        {
            deed();
        }
        finally
        {
            Cause = before;
        }
    }

    internal void TellClicked() => Clicked?.Invoke();

    internal void Add(UICanvas canvas)
    {
        var place = canvases.FindIndex(other => other.Order > canvas.Order);
        canvases.Insert(place < 0 ? canvases.Count : place, canvas);
        if (canvases.Count == 1) Theme = world.Assets.Find<Theme>(Theme.Path) ?? Theme.Empty;
        canvas.Layout(world.Surface.Size);
    }

    internal void Remove(UICanvas canvas) => canvases.Remove(canvas);

    internal void Layout()
    {
        Theme = world.Assets.Find<Theme>(Theme.Path) ?? Theme.Empty;
        for (var i = 0; i < canvases.Count; i++) canvases[i].Layout(world.Surface.Size);
    }
}
