namespace Client;

/// <summary>An on-screen button that reports when it is pressed and released. Players can also use a key.</summary>
public sealed class UIVirtualButton : Component, IPointerDown, IPointerUp, IPointerClick
{
    public Key key;

    private bool isKeyDown;

    /// <summary>Raised with true when the button is pressed, and with false when it is released.</summary>
    public event Action<bool>? buttonStateOutputEvent;

    public event Action? buttonClickOutputEvent;

    public void OnPointerDown(PointerEvent pointer) => buttonStateOutputEvent?.Invoke(true);

    public void OnPointerUp(PointerEvent pointer) => buttonStateOutputEvent?.Invoke(false);

    public void OnPointerClick(PointerEvent pointer) => buttonClickOutputEvent?.Invoke();

    protected override void OnFrame()
    {
        if (key == Key.None || World.Input.IsHeldForGame(key) == isKeyDown) return;
        isKeyDown = !isKeyDown;
        buttonStateOutputEvent?.Invoke(isKeyDown);
    }
}
