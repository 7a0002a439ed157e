namespace Client;

/// <summary>A handle that developers drag to change the height of a <see cref="SubGameDebugPanel"/>.</summary>
public sealed class SubGameDebugResizeHandler : Component, IDragged
{
    public SubGameDebugPanel debugPanel;

    void IDragged.OnBeginDrag(PointerEvent pointer) { }

    void IDragged.OnDrag(PointerEvent pointer) => debugPanel.Resize(pointer);

    void IDragged.OnEndDrag(PointerEvent pointer) { }
}
