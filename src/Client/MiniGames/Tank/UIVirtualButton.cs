namespace Client;

/// <summary>A button that tells while it is held. A key does the same.</summary>
public sealed class UIVirtualButton : Component, IPointerDown, IPointerUp, IPointerClick
{
    public Key key;

    private bool isKeyDown;

    /// <summary>Gets true when the button goes down and false when it comes up.</summary>
    public event Action<bool>? buttonStateOutputEvent;

    public event Action? buttonClickOutputEvent;

    public void OnPointerDown(PointerEvent pointer) => buttonStateOutputEvent?.Invoke(true);

    public void OnPointerUp(PointerEvent pointer) => buttonStateOutputEvent?.Invoke(false);

    public void OnPointerClick(PointerEvent pointer) => buttonClickOutputEvent?.Invoke();

    protected override void OnFrame()
    {
        if (key == Key.None || World.Input.Steers(key) == isKeyDown) return;
        isKeyDown = !isKeyDown;
        buttonStateOutputEvent?.Invoke(isKeyDown);
    }
}
