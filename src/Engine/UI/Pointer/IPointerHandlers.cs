namespace Engine;

/// <summary>Hears of a press on its object or on something below it.</summary>
public interface IPointerDown
{
    void OnPointerDown(PointerEvent pointer);
}

/// <summary>Hears of the end of a press that began on its object, wherever it ends.</summary>
public interface IPointerUp
{
    void OnPointerUp(PointerEvent pointer);
}

/// <summary>Hears of a press that ended where it began.</summary>
public interface IPointerClick
{
    void OnPointerClick(PointerEvent pointer);
}

/// <summary>Hears each frame while it is pressed, also when the pointer has left it.</summary>
public interface IPointerHeld
{
    void OnPointerHeld(PointerEvent pointer);
}

/// <summary>Hears of the pointer coming over it and leaving it.</summary>
public interface IPointerHover
{
    void OnPointerEnter(PointerEvent pointer);

    void OnPointerExit(PointerEvent pointer);
}

/// <summary>Is dragged: a click that began below it ends as soon as the pointer has gone some way.</summary>
public interface IDragged
{
    void OnBeginDrag(PointerEvent pointer);

    void OnDrag(PointerEvent pointer);

    void OnEndDrag(PointerEvent pointer);
}

/// <summary>Hears of the mouse's wheel.</summary>
public interface IWheel
{
    void OnWheel(float turns);
}
