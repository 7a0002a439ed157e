/*
 * Turns pointer callbacks into words in one list, in the order of their arrival, so that repeated
 * or misplaced events show up in a comparison.
 */
using Engine;

namespace UI.Tests;

/// <summary>Records the pointer events that its object receives.</summary>
internal sealed class PointerDiary : Component, IPointerDown, IPointerUp, IPointerHover
{
    public List<string> Heard { get; } = [];

    public void OnPointerDown(PointerEvent pointer) => Heard.Add("down");

    public void OnPointerUp(PointerEvent pointer) => Heard.Add("up");

    public void OnPointerEnter(PointerEvent pointer) => Heard.Add("enter");

    public void OnPointerExit(PointerEvent pointer) => Heard.Add("exit");
}
