namespace Client;

/// <summary>A button that works for as long as it is held.</summary>
public sealed class HoldButton : Component, IPointerDown, IPointerUp
{
    public Signal Down { get; set; } = new();

    public Signal Up { get; set; } = new();

    void IPointerDown.OnPointerDown(PointerEvent pointer) => Down.Invoke();

    void IPointerUp.OnPointerUp(PointerEvent pointer) => Up.Invoke();
}
