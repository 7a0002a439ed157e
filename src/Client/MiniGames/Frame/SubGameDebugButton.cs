namespace Client;

/// <summary>
/// A floating button that opens a <see cref="SubGameDebugPanel"/>. Developers can drag it, and it moves to the nearest edge.
/// </summary>
public sealed class SubGameDebugButton : Component, IPointerClick, IDragged
{
    private const float SnapSpeed = 4;

    public SubGameDebugPanel debugManager;

    /// <summary>Position of the button relative to the centre of its container, as a share of the container's size.</summary>
    private Vector2 normalizedPosition = new(0.5f, 0);
    private Vector2 from;
    private float snapProgress = 1;

    private UIRect Own => Get<UIRect>()!;

    private Vector2 Container => Own.Parent?.Actual ?? World.Surface.Size;

    public void Show()
    {
        Object.IsActive = true;
        UpdatePosition(immediately: true);
    }

    public void Hide() => Object.IsActive = false;

    void IPointerClick.OnPointerClick(PointerEvent pointer) => debugManager.ShowLogWindow();

    void IDragged.OnBeginDrag(PointerEvent pointer) => snapProgress = 1;

    void IDragged.OnDrag(PointerEvent pointer) => Own.Offset = Own.Parent?.FromSurface(pointer.Position) ?? default;

    void IDragged.OnEndDrag(PointerEvent pointer) => UpdatePosition(immediately: false);

    protected override void OnFrame()
    {
        if (snapProgress >= 1) return;
        snapProgress = MathF.Min(snapProgress + SnapSpeed * World.Time.UnscaledDelta, 1);
        Own.Offset = Vector2.Lerp(from, Container * normalizedPosition, snapProgress);
    }

    /// <summary>Returns the nearest position at an edge. Halfway between opposite edges, the right or upper one is chosen.</summary>
    internal static Vector2 FindNearestEdgePosition(Vector2 position, Vector2 containerSize, Vector2 halfButtonSize)
    {
        var at = position + containerSize / 2;
        if (MathF.Min(at.X, containerSize.X - at.X) < MathF.Min(at.Y, containerSize.Y - at.Y))
            at = new Vector2(at.X < containerSize.X - at.X ? halfButtonSize.X : containerSize.X - halfButtonSize.X,
                Math.Clamp(at.Y, halfButtonSize.Y, containerSize.Y - halfButtonSize.Y));
        else
            at = new Vector2(Math.Clamp(at.X, halfButtonSize.X, containerSize.X - halfButtonSize.X),
                at.Y < containerSize.Y - at.Y ? halfButtonSize.Y : containerSize.Y - halfButtonSize.Y);
        return at - containerSize / 2;
    }

    private void UpdatePosition(bool immediately)
    {
        var containerSize = Container;
        from = Own.Offset;
        var target = FindNearestEdgePosition(immediately ? containerSize * normalizedPosition : from, containerSize, Own.Size / 2);
        normalizedPosition = target / containerSize;
        snapProgress = immediately ? 1 : 0;
        if (immediately) Own.Offset = target;
    }
}
