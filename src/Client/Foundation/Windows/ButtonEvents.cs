/*
 * Forwards the pointer callbacks of a control to delegates that other code assigns, and does
 * nothing where none is set. Plain assignment replaces an earlier handler, so use += to keep it. A
 * subclass that overrides a callback must call the base method, or the delegate no longer runs.
 */
namespace Client;

/// <summary>Reports when the pointer enters, leaves, presses or releases a control.</summary>
public class ButtonEvents : Component, IPointerDown, IPointerUp, IPointerHover
{
    [NotASetting]
    public Action? OnPointerEnterAction { get; set; }

    [NotASetting]
    public Action? OnPointerExitAction { get; set; }

    [NotASetting]
    public Action? OnPointerDownAction { get; set; }

    [NotASetting]
    public Action? OnPointerUpAction { get; set; }

    public virtual void OnPointerEnter(PointerEvent pointer) => OnPointerEnterAction?.Invoke();

    public virtual void OnPointerExit(PointerEvent pointer) => OnPointerExitAction?.Invoke();

    public virtual void OnPointerDown(PointerEvent pointer) => OnPointerDownAction?.Invoke();

    public virtual void OnPointerUp(PointerEvent pointer) => OnPointerUpAction?.Invoke();
}
