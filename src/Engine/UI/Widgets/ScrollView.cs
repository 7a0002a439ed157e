using System.Numerics;

namespace Engine;

/// <summary>Shows part of its content, which can be larger than the view. The player scrolls by dragging or with the mouse wheel.</summary>
public sealed class ScrollView : Component, IDragged, IWheel
{
    private const float WheelStep = 160;

    /// <summary>If the content scrolls faster than this, in surface units per second, a press stops it instead of clicking a row.</summary>
    private const float MinStopSpeed = 100;

    private Vector2 speed;
    private bool isDragging;

    /// <summary>The content that is scrolled. It must be anchored at the upper left corner of the view.</summary>
    public UIRect Content { get; set; } = null!;

    public bool IsHorizontal { get; set; }

    /// <summary>Whether the player is prevented from scrolling. Code can still scroll the content.</summary>
    public bool IsLocked { get; set; }

    /// <summary>
    /// The length of a page or row, in surface units. Scrolling always stops at a multiple of it, or anywhere if it is 0.
    /// </summary>
    public float Snap { get; set; }

    public Signal Moved { get; set; } = new();

    public Signal DragBegan { get; set; } = new();

    public Signal DragEnded { get; set; } = new();

    /// <summary>How far the content is scrolled from its beginning, in surface units.</summary>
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

    /// <summary>The scroll position, from 0 at the beginning of the content to 1 at its end.</summary>
    [NotASetting]
    public float Share
    {
        get => Most > 0 ? Scrolled / Most : 0;
        set => Scrolled = value * Most;
    }

    /// <summary>The maximum of <see cref="Scrolled"/>, in surface units.</summary>
    public float Most
    {
        get
        {
            var room = Content.Actual - (Content.Parent?.Actual ?? default);
            return MathF.Max(IsHorizontal ? room.X : room.Y, 0);
        }
    }

    /// <summary>Whether the player is pointing at the view.</summary>
    internal bool IsUnderPointer => Get<UIRect>() is { } rect && World.Input.IsPointingAt(rect);

    /// <summary>Stops the scrolling. Returns whether the content was moving too fast for a click.</summary>
    public bool Stop()
    {
        var wasGliding = !isDragging && speed.Length() > MinStopSpeed;
        speed = default;
        return wasGliding;
    }

    /// <summary>Scrolls just far enough to make a row visible.</summary>
    public void ScrollTo(UIRect row)
    {
        row.UpdateLayoutNow();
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
        // Beyond the beginning or the end, the content moves only half as far as the pointer.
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
