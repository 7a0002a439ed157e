namespace Client;

/// <summary>The part of a cell in the map editor that reacts to clicks.</summary>
public sealed class SubGameTankMapEditorItem : Component, IPointerDown
{
    [NotASetting]
    public Action? OnClick { get; set; }

    public void OnPointerDown(PointerEvent pointer) => OnClick?.Invoke();
}
