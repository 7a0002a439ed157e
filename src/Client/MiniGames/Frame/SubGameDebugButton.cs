namespace Client;

/// <summary>
/// A floating button that opens a <see cref="SubGameDebugPanel"/>. Developers can drag it, and it moves to the nearest edge.
/// </summary>
public sealed class SubGameDebugButton : Component, IPointerClick, IDragged
{
    private const float SnapSpeed = 4;

    public SubGameDebugPanel debugManager;

    /// <summary>Position of the button relative to the middle of its container, as a share of the container's size.</summary>
    private Vector2 normalizedPosition = new(0.5f, 0);
    private Vector2 from;
    private float snap = 1;

    private UIRect Own => Get<UIRect>()!;

    private Vector2 Container => Own.Parent?.Actual ?? World.Surface.Size;

    public void Show()
    {
        Object.IsActive = true;
        UpdatePosition(immediately: true);
    }

    public void Hide() => Object.IsActive = false;

    void IPointerClick.OnPointerClick(PointerEvent pointer) => debugManager.ShowLogWindow();

    void IDragged.OnBeginDrag(PointerEvent pointer) => snap = 1;

    void IDragged.OnDrag(PointerEvent pointer) => Own.Offset = Own.Parent?.FromSurface(pointer.Position) ?? default;

    void IDragged.OnEndDrag(PointerEvent pointer) => UpdatePosition(immediately: false);

    protected override void OnFrame()
    {
        if (snap >= 1) return;
        snap = MathF.Min(snap + SnapSpeed * World.Time.UnscaledDelta, 1);
        Own.Offset = Vector2.Lerp(from, Container * normalizedPosition, snap);
    }

    /// <summary>Returns the nearest position at an edge. If two edges are equally near, the right or upper one is chosen.</summary>
    internal static Vector2 Snap(Vector2 place, Vector2 room, Vector2 half)
    {
        var at = place + room / 2;
        if (MathF.Min(at.X, room.X - at.X) < MathF.Min(at.Y, room.Y - at.Y))
            at = new Vector2(at.X < room.X - at.X ? half.X : room.X - half.X, Math.Clamp(at.Y, half.Y, room.Y - half.Y));
        else
            at = new Vector2(Math.Clamp(at.X, half.X, room.X - half.X), at.Y < room.Y - at.Y ? half.Y : room.Y - half.Y);
        return at - room / 2;
    }

    private void UpdatePosition(bool immediately)
    {
        var room = Container;
        from = Own.Offset;
        var target = Snap(immediately ? room * normalizedPosition : from, room, Own.Size / 2);
        normalizedPosition = target / room;
        snap = immediately ? 1 : 0;
        if (immediately) Own.Offset = target;
    }
}
