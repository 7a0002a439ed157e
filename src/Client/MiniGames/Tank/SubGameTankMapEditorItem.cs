namespace Client;

/// <summary>A cell of the map editor that can be clicked.</summary>
public sealed class SubGameTankMapEditorItem : Component, IPointerDown
{
    [NotASetting]
    public Action? OnClick { get; set; }

    public void OnPointerDown(PointerEvent pointer) => OnClick?.Invoke();
}
