using System.Numerics;

namespace Engine;

/// <summary>A window on something larger, which the pointer drags and the wheel turns.</summary>
public sealed class ScrollView : Component, IDragged, IWheel
{
    private const float WheelStep = 160;

    /// <summary>Slower than this, a row is still where it was seen when a finger comes down, in units a second.</summary>
    private const float Creep = 100;

    private Vector2 speed;
    private bool isDragging;

    /// <summary>What is scrolled. It hangs from the view's upper left corner.</summary>
    public UIRect Content { get; set; } = null!;

    public bool IsHorizontal { get; set; }

    /// <summary>Stays as it is scrolled to; takes no drags.</summary>
    public bool IsLocked { get; set; }

    /// <summary>The length of a page or row, at whose beginnings the view comes to rest; 0 for anywhere.</summary>
    public float Snap { get; set; }

    public Signal Moved { get; set; } = new();

    public Signal DragBegan { get; set; } = new();

    public Signal DragEnded { get; set; } = new();

    /// <summary>How far the content has been scrolled from its beginning, in units.</summary>
    [NotASetting]
    public float Scrolled
    {
        get => IsHorizontal ? -Content.Offset.X : Content.Offset.Y;
        set
        {
            var before = Content.Offset;
            Content.Offset = IsHorizontal ? before with { X = -value } : before with { Y = value };
            if (Content.Offset != before) Moved.Invoke();
        }
    }

    /// <summary>Where the view stands: 0 at the content's beginning, 1 at its end.</summary>
    [NotASetting]
    public float Share
    {
        get => Most > 0 ? Scrolled / Most : 0;
        set => Scrolled = value * Most;
    }

    /// <summary>How far the content can be scrolled.</summary>
    public float Most
    {
        get
        {
            var room = Content.Actual - (Content.Parent?.Actual ?? default);
            return MathF.Max(IsHorizontal ? room.X : room.Y, 0);
        }
    }

    /// <summary>The player may be about to press what it shows.</summary>
    internal bool IsUnderPointer => Get<UIRect>() is { } rect && World.Input.PointsAt(rect);

    /// <returns>Whether it was gliding.</returns>
    public bool Stop()
    {
        var wasGliding = !isDragging && speed.Length() > Creep;
        speed = default;
        return wasGliding;
    }

    /// <summary>Brings a row of the content into view.</summary>
    public void ScrollTo(UIRect row)
    {
        row.LayoutNow();
        var top = -(row.Transform.LocalPosition.Y + row.Corner.Y + row.Height - Content.Corner.Y - Content.Height);
        Scrolled = Math.Clamp(Scrolled, top + row.Height - (Content.Parent?.Height ?? 0), top);
    }

    void IDragged.OnBeginDrag(PointerEvent pointer)
    {
        isDragging = !IsLocked;
        if (isDragging) DragBegan.Invoke();
    }

    void IDragged.OnDrag(PointerEvent pointer)
    {
        if (!isDragging) return;
        var by = IsHorizontal ? -pointer.Delta.X : pointer.Delta.Y;
        // Beyond its ends the content follows only half the way.
        if (Scrolled < 0 && by < 0 || Scrolled > Most && by > 0) by /= 2;
        Scrolled += by;
        speed = pointer.Speed;
    }

    void IDragged.OnEndDrag(PointerEvent pointer)
    {
        if (!isDragging) return;
        isDragging = false;
        DragEnded.Invoke();
    }

    void IWheel.OnWheel(float turns)
    {
        if (!IsLocked) Scrolled = Math.Clamp(Scrolled - turns * MathF.Max(WheelStep, Snap), 0, Most);
    }

    protected override void OnFrame()
    {
        if (isDragging) return;
        var delta = World.Time.UnscaledDelta;
        var way = IsHorizontal ? -speed.X : speed.Y;
        if (MathF.Abs(way) > 5) Scrolled += way * delta;
        speed *= MathF.Pow(0.02f, delta);
        var isSlow = MathF.Abs(way) < Snap * 2;
        var within = Math.Clamp(isSlow ? MathF.Round(Scrolled / Snap) * Snap : Scrolled, 0, Most);
        if (MathF.Abs(within - Scrolled) < 0.01f) return;
        speed = default;
        Scrolled = MathF.Abs(within - Scrolled) < 1 ? within : Maths.Lerp(Scrolled, within, delta * 14);
    }

    protected override void OnDisable()
    {
        isDragging = false;
        speed = default;
    }
}
