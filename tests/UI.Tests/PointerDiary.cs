using Engine;

namespace UI.Tests;

/// <summary>Writes down what the pointer does to its object.</summary>
internal sealed class PointerDiary : Component, IPointerDown, IPointerUp, IPointerHover
{
    public List<string> Heard { get; } = [];

    public void OnPointerDown(PointerEvent pointer) => Heard.Add("down");

    public void OnPointerUp(PointerEvent pointer) => Heard.Add("up");

    public void OnPointerEnter(PointerEvent pointer) => Heard.Add("enter");

    public void OnPointerExit(PointerEvent pointer) => Heard.Add("exit");
}
