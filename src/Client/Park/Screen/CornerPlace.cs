namespace Client;

/// <summary>
/// Something at the edge of the screen, mostly the upper one, whichever window it belongs to. In the left corner all that is
/// there at a time stands below each other: the player's card, who talks, the couple's bag, a game's way out. What is to be
/// read in the middle makes room for all others.
/// </summary>
public sealed class CornerPlace : Component
{
    private const float Left = 36, Top = 32, Gap = 20;

    /// <summary>Buttons have their names below them.</summary>
    private const float Words = 30;

    /// <summary>Where the middle begins on an upright surface: games made for one have their own things above.</summary>
    private const float UprightTop = 420;

    /// <summary>Where one line has room above the title of nearly every window.</summary>
    private const float AboveTitles = 6;

    /// <summary>Lower ones stand higher.</summary>
    public int Order;

    public CornerKind Kind;

    /// <summary>Seen over windows too: there it stays above their titles.</summary>
    public bool IsOverWindows;

    private UIRect Rect => field ??= Get<UIRect>()!;

    /// <summary>The lower left and the upper right corner on the surface, with the words below.</summary>
    private (Vector2 Low, Vector2 High) Edges =>
        (Rect.ToSurface(Rect.Corner) - new Vector2(0, Kind == CornerKind.Fixed ? Words : 0), Rect.ToSurface(Rect.Corner + Rect.Actual));

    /// <summary>Where a mark in the scene is seen whole: inside the edge, and below what would cover it, or above the chat.</summary>
    public static Vector2 FindSeen(World world, Vector2 point, float radius)
    {
        var width = world.Surface.Width;
        if (point.X > -radius && point.X < width + radius) point.X = Math.Clamp(point.X, radius, width - radius);
        foreach (var place in All(world))
        {
            if (place.Kind == CornerKind.Middle || place.Rect.Height == 0) continue;
            var (low, high) = place.Edges;
            if (point.X > low.X - radius && point.X < high.X + radius && point.Y > low.Y - radius && point.Y < high.Y + radius)
                point.Y = place.Kind == CornerKind.Low ? high.Y + radius : low.Y - radius;
        }
        return point;
    }

    /// <summary>Whether letters in the scene would lie under something here.</summary>
    /// <param name="half">From their middle to their corner.</param>
    public static bool IsOver(World world, Vector2 middle, Vector2 half)
    {
        foreach (var place in All(world))
        {
            if (place.Rect.Height == 0) continue;
            var (low, high) = place.Edges;
            if (middle.X + half.X > low.X && middle.X - half.X < high.X && middle.Y + half.Y > low.Y && middle.Y - half.Y < high.Y)
                return true;
        }
        return false;
    }

    protected override void OnEnable()
    {
        var all = All(World);
        all.Add(this);
        all.Sort((one, other) => one.Order.CompareTo(other.Order));
        Arrange(all);
    }

    protected override void OnDisable()
    {
        var all = All(World);
        all.Remove(this);
        Arrange(all);
    }

    protected override void OnAfterFrame()
    {
        if (Kind != CornerKind.Middle) return;
        var all = All(World);
        // What comes in this frame moves what stands below it.
        foreach (var place in all) place.Rect.LayoutNow();
        if (Rect.Height > 0) FindRoom(all);
    }

    private static List<CornerPlace> All(World world) => world.Services.Get<CornerPlace>() as List<CornerPlace> ?? Begin(world);

    private static List<CornerPlace> Begin(World world)
    {
        var made = new List<CornerPlace>();
        world.Services.Set<CornerPlace>(made);
        world.Visuals.IsCovered = (middle, half) => IsOver(world, middle, half) || MainUI.Instance?.HasFeeling(middle, half) == true;
        return made;
    }

    private static void Arrange(List<CornerPlace> all)
    {
        var top = Top;
        foreach (var place in all)
        {
            if (place.Kind != CornerKind.Column) continue;
            place.Rect.Offset = new Vector2(Left, -top);
            top += place.Rect.Size.Y + Gap;
        }
    }

    /// <summary>Goes down, and aside, until nothing is in the way.</summary>
    private void FindRoom(List<CornerPlace> all)
    {
        var (size, surface) = (Rect.Actual, World.Surface);
        var middle = surface.Width / 2;
        var window = IsOverWindows ? UIRoot.Front?.Get<UIRect>() : null;
        var lowest = surface.Height - (window?.ToSurface(window.Corner + window.Actual).Y ?? 0);
        var top = window is not null ? AboveTitles : surface.IsWide ? Top : UprightTop;
        while (true)
        {
            var (left, right, next) = (Gap, surface.Width - Gap, surface.Height);
            foreach (var other in all)
            {
                if (other == this
                    || other.Kind == CornerKind.Middle && other.Order >= Order
                    || other.Rect.Height == 0)
                    continue;
                var (low, high) = other.Edges;
                var below = surface.Height - low.Y + Gap;
                if (below <= top || surface.Height - high.Y - Gap >= top + size.Y) continue;
                next = Math.Min(next, below);
                // What stands in the middle itself leaves room at neither side.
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
