namespace Client;

/// <summary>The handle that makes a <see cref="SubGameDebugPanel"/> higher.</summary>
public sealed class SubGameDebugResizeHandler : Component, IDragged
{
    public SubGameDebugPanel debugPanel;

    void IDragged.OnBeginDrag(PointerEvent pointer) { }

    void IDragged.OnDrag(PointerEvent pointer) => debugPanel.Resize(pointer);

    void IDragged.OnEndDrag(PointerEvent pointer) { }
}
