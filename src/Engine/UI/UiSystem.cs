using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>The UI of a world. It arranges and paints all windows, and finds the object under the pointer.</summary>
public sealed class UiSystem(World world)
{
    private readonly List<UICanvas> canvases = [];
    private readonly UiPainter painter = new(world);

    /// <summary>The named styles of boxes and text.</summary>
    public Theme Theme { get; private set; } = Theme.Empty;

    public IReadOnlyList<UICanvas> Canvases => canvases;

    /// <summary>Raised when the player clicks a button or a toggle.</summary>
    public event Action? Clicked;

    /// <summary>The button whose click led to the code that is now running, or null.</summary>
    public Button? CausingButton { get; private set; }

    internal List<Backdrop> Backdrops { get; } = [];

    /// <summary>Paints the background behind all windows, including the area around the surface.</summary>
    /// <param name="scale">Pixels per surface unit.</param>
    public void PaintBackdrop(SKCanvas canvas, float scale)
    {
        if (Backdrops.Count == 0) return;
        painter.FillCanvas(canvas, Theme.FindStyle(Backdrops[^1].Style), scale);
        canvas.Save();
        canvas.Scale(scale);
        Backdrops[^1].Paint(painter, canvas, world.Surface.Size, 1);
        canvas.Restore();
    }

    /// <summary>Paints all windows.</summary>
    /// <param name="scale">Pixels per surface unit.</param>
    public void Paint(SKCanvas canvas, float scale)
    {
        foreach (var uiCanvas in canvases) painter.Paint(canvas, uiCanvas, scale);
    }

    /// <summary>Converts a point on the surface to a point in the world, on the plane of the UI.</summary>
    public Vector3 ToWorld(Vector2 surfacePoint)
    {
        var size = world.Surface.Size;
        return new Vector3(surfacePoint - size / 2, 0) * (UICanvas.WorldHeight / size.Y);
    }

    public Vector2 ToSurface(Vector3 worldPoint)
    {
        var size = world.Surface.Size;
        return new Vector2(worldPoint.X, worldPoint.Y) * (size.Y / UICanvas.WorldHeight) + size / 2;
    }

    /// <summary>Returns the topmost UI object at a point on the surface, or null. Objects that ignore the pointer are skipped.</summary>
    public SceneObject? FindObjectAt(Vector2 point)
    {
        for (var i = canvases.Count - 1; i >= 0; i--)
            if (PointerSearch.FindTopmost(canvases[i].Object, point - world.Surface.Size / 2) is { } found) return found;
        return null;
    }

    /// <summary>Calculates the layout of all windows from scratch. Tests use it to check that no normal update was missed.</summary>
    public void RecalculateLayout()
    {
        foreach (var canvas in canvases) ClearLayout(canvas.Object);
        UpdateLayout();
    }

    private static void ClearLayout(SceneObject root)
    {
        foreach (var component in root.ComponentList)
        {
            if (component is UIRect rect) rect.ClearLayout();
            else if (component is Text text) text.ClearLayout();
        }
        foreach (var child in root.ChildList) ClearLayout(child);
    }

    /// <summary>Runs code that results from a button click, such as handling the server's answer.</summary>
    public void Run(Button? causingButton, Action action)
    {
        var before = CausingButton;
        CausingButton = causingButton;
        try
        {
            action();
        }
        finally
        {
            CausingButton = before;
        }
    }

    internal void OnClicked() => Clicked?.Invoke();

    internal void Add(UICanvas canvas)
    {
        var place = canvases.FindIndex(other => other.Order > canvas.Order);
        canvases.Insert(place < 0 ? canvases.Count : place, canvas);
        if (canvases.Count == 1) Theme = world.Assets.Find<Theme>(Theme.Path) ?? Theme.Empty;
        canvas.UpdateLayout(world.Surface.Size);
    }

    internal void Remove(UICanvas canvas) => canvases.Remove(canvas);

    internal void UpdateLayout()
    {
        Theme = world.Assets.Find<Theme>(Theme.Path) ?? Theme.Empty;
        for (var i = 0; i < canvases.Count; i++) canvases[i].UpdateLayout(world.Surface.Size);
    }
}
