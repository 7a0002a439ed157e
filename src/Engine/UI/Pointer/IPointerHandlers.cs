namespace Engine;

/// <summary>Is notified when its object or anything below it is pressed.</summary>
public interface IPointerDown
{
    void OnPointerDown(PointerEvent pointer);
}

/// <summary>Is notified when a press that began on its object ends, even if the pointer has moved away.</summary>
public interface IPointerUp
{
    void OnPointerUp(PointerEvent pointer);
}

/// <summary>Is notified of clicks on its object. A click is a press that ends on the same object on which it began.</summary>
public interface IPointerClick
{
    void OnPointerClick(PointerEvent pointer);
}

/// <summary>Is notified every frame while its object is pressed, even if the pointer has left the object.</summary>
public interface IPointerHeld
{
    void OnPointerHeld(PointerEvent pointer);
}

/// <summary>Is notified when the pointer moves onto its object, and when it leaves the object.</summary>
public interface IPointerHover
{
    void OnPointerEnter(PointerEvent pointer);

    void OnPointerExit(PointerEvent pointer);
}

/// <summary>Is notified when its object is dragged. The press then no longer counts as a click on a button inside the object.</summary>
public interface IDragged
{
    void OnBeginDrag(PointerEvent pointer);

    void OnDrag(PointerEvent pointer);

    void OnEndDrag(PointerEvent pointer);
}

/// <summary>Is notified when the mouse wheel is turned while the pointer is over its object.</summary>
public interface IWheel
{
    void OnWheel(float turns);
}
