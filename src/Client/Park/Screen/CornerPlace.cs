namespace Client;

/// <summary>An item at the edge of the screen, such as a button, that keeps clear of other items.</summary>
public sealed class CornerPlace : Component
{
    private const float Left = 36, Top = 32, Gap = 20;

    /// <summary>The height of the caption below a button.</summary>
    private const float Words = 30;

    /// <summary>The top margin of centred items on portrait screens, where games have their own controls at the top.</summary>
    private const float PortraitTop = 420;

    /// <summary>The top margin of centred items over windows, so that they fit above most window titles.</summary>
    private const float TopOverWindows = 6;

    /// <summary>Items with a lower number appear higher up.</summary>
    public int Order;

    public CornerKind Kind;

    /// <summary>Whether the item also appears over open windows.</summary>
    public bool IsOverWindows;

    private UIRect Rect => field ??= Get<UIRect>()!;

    /// <summary>The lower left and upper right corners of the item on the screen, including the caption of a button.</summary>
    private (Vector2 Low, Vector2 High) Bounds =>
        (Rect.ToSurface(Rect.Corner) - new Vector2(0, Kind == CornerKind.Fixed ? Words : 0), Rect.ToSurface(Rect.Corner + Rect.Actual));

    /// <summary>Returns where to show an icon for something in the scene, so that no item at the edge of the screen covers it.</summary>
    public static Vector2 FindVisiblePosition(World world, Vector2 point, float radius)
    {
        var width = world.Surface.Width;
        if (point.X > -radius && point.X < width + radius) point.X = Math.Clamp(point.X, radius, width - radius);
        foreach (var place in GetAllPlaces(world))
        {
            if (place.Kind == CornerKind.Middle || place.Rect.Height == 0) continue;
            var (low, high) = place.Bounds;
            if (point.X > low.X - radius && point.X < high.X + radius && point.Y > low.Y - radius && point.Y < high.Y + radius)
                point.Y = place.Kind == CornerKind.Low ? high.Y + radius : low.Y - radius;
        }
        return point;
    }

    /// <summary>Returns whether an item at the edge of the screen covers a text in the scene.</summary>
    public static bool IsCovered(World world, Vector2 middle, Vector2 halfSize)
    {
        foreach (var place in GetAllPlaces(world))
        {
            if (place.Rect.Height == 0) continue;
            var (low, high) = place.Bounds;
            if (middle.X + halfSize.X > low.X && middle.X - halfSize.X < high.X && middle.Y + halfSize.Y > low.Y
                && middle.Y - halfSize.Y < high.Y)
                return true;
        }
        return false;
    }

    protected override void OnEnable()
    {
        var all = GetAllPlaces(World);
        all.Add(this);
        all.Sort((one, other) => one.Order.CompareTo(other.Order));
        ArrangeColumn(all);
    }

    protected override void OnDisable()
    {
        var all = GetAllPlaces(World);
        all.Remove(this);
        ArrangeColumn(all);
    }

    protected override void OnAfterFrame()
    {
        if (Kind != CornerKind.Middle) return;
        var all = GetAllPlaces(World);
        // Update the layout of all items first, because their positions and sizes may have changed in this frame.
        foreach (var place in all) place.Rect.UpdateLayoutNow();
        if (Rect.Height > 0) MoveToFreeSpace(all);
    }

    private static List<CornerPlace> GetAllPlaces(World world) => world.Services.Get<CornerPlace>() as List<CornerPlace> ?? Begin(world);

    private static List<CornerPlace> Begin(World world)
    {
        var items = new List<CornerPlace>();
        world.Services.Set<CornerPlace>(items);
        world.Visuals.IsCovered = (middle, half) =>
            IsCovered(world, middle, half) || MainUI.Instance?.IsCoveredByEmoji(middle, half) == true;
        return items;
    }

    private static void ArrangeColumn(List<CornerPlace> all)
    {
        var top = Top;
        foreach (var place in all)
        {
            if (place.Kind != CornerKind.Column) continue;
            place.Rect.Offset = new Vector2(Left, -top);
            top += place.Rect.Size.Y + Gap;
        }
    }

    /// <summary>Moves a centred item down or to the side until it doesn't overlap any other item.</summary>
    private void MoveToFreeSpace(List<CornerPlace> all)
    {
        var (size, surface) = (Rect.Actual, World.Surface);
        var middle = surface.Width / 2;
        var window = IsOverWindows ? UIRoot.Front?.Get<UIRect>() : null;
        var lowest = surface.Height - (window?.ToSurface(window.Corner + window.Actual).Y ?? 0);
        var top = window is not null ? TopOverWindows : surface.IsWide ? Top : PortraitTop;
        while (true)
        {
            var (left, right, next) = (Gap, surface.Width - Gap, surface.Height);
            foreach (var other in all)
            {
                if (other == this
                    || other.Kind == CornerKind.Middle && other.Order >= Order
                    || other.Rect.Height == 0)
                    continue;
                var (low, high) = other.Bounds;
                var below = surface.Height - low.Y + Gap;
                if (below <= top || surface.Height - high.Y - Gap >= top + size.Y) continue;
                next = Math.Min(next, below);
                // An item near the middle limits the free space on both sides.
                var aside = (low.X + high.X) / 2 - middle;
                if (aside < 50) left = Math.Max(left, high.X + Gap);
                if (aside > -50) right = Math.Min(right, low.X - Gap);
            }
            var hasRoom = right - left >= size.X;
            if (!hasRoom && next + size.Y < lowest)
            {
                top = next;
                continue;
            }
            Rect.Offset = new Vector2(hasRoom ? Math.Clamp(middle, left + size.X / 2, right - size.X / 2) - middle : 0, -top);
            return;
        }
    }
}
