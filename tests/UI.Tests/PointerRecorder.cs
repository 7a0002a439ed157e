/*
 * Appends one word per pointer callback to a single list, so that a test can compare the order and
 * the number of events at once.
 */
using Engine;

namespace UI.Tests;

/// <summary>Records the pointer events that its object receives.</summary>
internal sealed class PointerRecorder : Component, IPointerDown, IPointerUp, IPointerHover
{
    public List<string> Events { get; } = [];

    public void OnPointerDown(PointerEvent pointer) => Events.Add("down");

    public void OnPointerUp(PointerEvent pointer) => Events.Add("up");

    public void OnPointerEnter(PointerEvent pointer) => Events.Add("enter");

    public void OnPointerExit(PointerEvent pointer) => Events.Add("exit");
}
