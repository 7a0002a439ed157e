namespace Client;

/// <summary>A button that reports when the player presses and releases it.</summary>
public sealed class HoldButton : Component, IPointerDown, IPointerUp
{
    public Signal Down { get; set; } = new();

    public Signal Up { get; set; } = new();

    void IPointerDown.OnPointerDown(PointerEvent pointer) => Down.Invoke();

    void IPointerUp.OnPointerUp(PointerEvent pointer) => Up.Invoke();
}
