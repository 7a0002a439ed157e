using System.Numerics;

namespace Engine;

/// <summary>Sends the events of a mouse or a finger to the objects under it.</summary>
internal sealed class Pointer(World world, int id)
{
    /// <summary>How far a press may move before it counts as a drag, in surface units.</summary>
    private const float DragDistance = 12;

    /// <summary>The longest time between the two clicks of a double click, in seconds.</summary>
    internal const double DoubleClickTime = 0.35;

    private const float DoubleClickDistance = 40;

    /// <summary>How long a button ignores presses after it has appeared under a resting pointer, in seconds.</summary>
    private const double ReactionTime = 0.4;

    /// <summary>How long the pointer must stay still to count as resting, in seconds.</summary>
    private const double RestTime = 0.3;

    /// <summary>The largest movement that is ignored, in surface units, because a hand is never quite still.</summary>
    private const float JitterDistance = 4;

    private readonly PointerEvent news = new() { Touch = id };
    private readonly PointerSpeedTracker speedTracker = new();
    private readonly List<Hit> hits = [];
    private SceneObject? hovered;
    private SceneObject? pressed;
    private SceneObject? clicked;

    /// <summary>The point at which the clicked object was pressed, in the object's own coordinates.</summary>
    private Vector2 grip;
    private (SceneObject Thing, Vector2 Place, double Time)? lastClick;
    private IDragged? dragged;
    private SceneObject? under;
    private double moved;

    /// <summary>When a new button last appeared under the resting pointer, in seconds.</summary>
    private double changed = double.NegativeInfinity;
    private bool isDown;
    private bool isDragging;
    private bool beganOverUi;

    /// <summary>The pointer of the player's other finger. Two fingers can't press the same object at once.</summary>
    public Pointer? Other { get; set; }

    public Vector2 Position => news.Position;

    /// <summary>Sends the pointer's events for this frame. Returns whether the pointer is over the UI.</summary>
    /// <param name="isMouse">Whether the pointer is a mouse. Unlike a finger, a mouse has a position even while nothing is pressed.</param>
    public bool UpdateAndCheckIsOverUi(Vector2 position, bool isPressed, bool isMouse, float wheel, List<Touch> touches)
    {
        if (!isPressed && !isDown && !isMouse)
        {
            SetHovered(null);
            return false;
        }
        news.Delta = position - news.Position;
        news.Position = position;
        news.Wheel = wheel;
        // Count each new touch as a movement.
        if (news.Delta != default || !isMouse && !isDown) moved = world.Time.RealNow;
        // Accept presses again after a movement, because the player has now seen what is under the pointer.
        if (news.Delta.Length() > JitterDistance) changed = double.NegativeInfinity;
        var ui = world.Ui.FindObjectAt(position);
        // Don't search for new objects during a press, because the press belongs to the object on which it began.
        var target = ui ?? (isDown ? null : FindInWorld(position));
        // An object in the world stays hovered while it is pressed.
        if (!isDown || beganOverUi || ui is not null) SetHovered(target);
        if (wheel != 0) SendEvent<IWheel>(ui, static (wheel, news) => wheel.OnWheel(news.Wheel));
        if (FindHandlingObject(ui, static thing => thing is IPointerClick) is var now && now != under)
            (under, changed) = (now, world.Time.RealNow - moved > RestTime ? world.Time.RealNow : double.NegativeInfinity);
        var phase = TouchPhase.Stationary;
        if (isPressed && !isDown)
        {
            phase = TouchPhase.Began;
            speedTracker.Begin(position, world.Time.RealNow);
            Press(target, ui is not null);
        }
        else if (isPressed)
        {
            if (news.Delta != default) phase = TouchPhase.Moved;
            speedTracker.AddPosition(position, world.Time.RealNow);
            news.Speed = speedTracker.Speed;
            ContinuePress();
        }
        else if (isDown)
        {
            phase = TouchPhase.Ended;
            EndPress(ui ?? FindInWorld(position));
        }
        if (isPressed || isDown) touches.Add(new Touch(id, phase, position, news.Start, beganOverUi) { Speed = speedTracker.Speed });
        isDown = isPressed;
        return ui is not null;
    }

    public void MarkTouchHandled() => beganOverUi = true;

    public void CancelPressesOn(SceneObject reusedObject)
    {
        if (clicked?.IsPartOf(reusedObject) == true) clicked = null;
        if (pressed?.IsPartOf(reusedObject) == true) pressed = null;
    }

    private void Press(SceneObject? objectUnderPointer, bool isUi)
    {
        news.Start = news.Position;
        news.Delta = default;
        beganOverUi = isUi;
        isDragging = false;
        (world.Input.Focus as InputField)?.AddTypedText();
        pressed = FindHandlingObject(objectUnderPointer, static thing => thing is IPointerDown or IPointerUp or IPointerHeld);
        clicked = FindHandlingObject(objectUnderPointer, static thing => thing is IPointerClick);
        grip = clicked?.Get<UIRect>()?.FromSurface(news.Position) ?? default;
        dragged = objectUnderPointer?.GetAbove<IDragged>();
        if (pressed == Other!.pressed) pressed = null;
        if (clicked == Other.clicked) clicked = null;
        if (dragged == Other.dragged) dragged = null;
        // A press on a list that is still scrolling only stops the list. It doesn't click a row.
        if (dragged is ScrollView list && list.Stop()) pressed = clicked = null;
        if (IsMeantForPreviousButton(clicked) || HasJustAppearedUnderPointer(clicked))
        {
            // Ignore the press, but keep the keyboard focus, because the first click may have opened a text field.
            pressed = clicked = null;
            // The camera and the character must ignore the press, too, because it was meant for a button.
            beganOverUi = true;
        }
        else if (world.Input.Focus is { } focus && objectUnderPointer?.GetAbove<InputField>() != focus) world.Input.Focus = null;
        SendEvent<IPointerDown>(pressed, static (handler, news) => handler.OnPointerDown(news));
    }

    /// <summary>Returns whether a press is the second half of a double click that began on another object.</summary>
    private bool IsMeantForPreviousButton(SceneObject? pressedObject) =>
        lastClick is var (last, place, time) && pressedObject != last && world.Time.RealNow - time < DoubleClickTime
        && Vector2.Distance(place, news.Position) < DoubleClickDistance;

    /// <summary>Returns whether an object has appeared under the resting pointer too recently for the player to notice it.</summary>
    private bool HasJustAppearedUnderPointer(SceneObject? pressedObject) =>
        pressedObject is not null && pressedObject == under && world.Time.RealNow - changed < ReactionTime;

    private void ContinuePress()
    {
        SendEvent<IPointerHeld>(pressed, static (handler, news) => handler.OnPointerHeld(news));
        if (dragged is not Component { IsAlive: true, IsRunning: true }) return;
        if (!isDragging)
        {
            if (Vector2.Distance(news.Position, news.Start) < DragDistance) return;
            isDragging = true;
            clicked = null;
            InvokeHandler(dragged, static (drag, news) => drag.OnBeginDrag(news));
        }
        InvokeHandler(dragged, static (drag, news) => drag.OnDrag(news));
    }

    private void EndPress(SceneObject? objectUnderPointer)
    {
        if (isDragging && dragged is Component { IsAlive: true }) InvokeHandler(dragged, static (drag, news) => drag.OnEndDrag(news));
        SendEvent<IPointerUp>(pressed, static (handler, news) => handler.OnPointerUp(news));
        var over = FindHandlingObject(objectUnderPointer, static thing => thing is IPointerClick);
        if (clicked.IsAlive() && (over == clicked || HasMovedAwayFromPointer(clicked)))
        {
            lastClick = (clicked, news.Position, world.Time.RealNow);
            SendEvent<IPointerClick>(clicked, static (handler, news) => handler.OnPointerClick(news));
        }
        pressed = clicked = null;
        dragged = null;
    }

    /// <summary>
    /// Returns whether a button has moved away from under a resting pointer, for example because it follows an object in the scene.
    /// </summary>
    private bool HasMovedAwayFromPointer(SceneObject button) =>
        button.IsActiveInTree && button.Get<UIRect>() is { } rect
        && Vector2.Distance(rect.ToSurface(grip), news.Start) > JitterDistance
        && Vector2.Distance(news.Position, news.Start) < DragDistance;

    private void SetHovered(SceneObject? target)
    {
        var over = FindHandlingObject(target, static thing => thing is IPointerHover);
        if (over == hovered) return;
        if (hovered.IsAlive()) SendEvent<IPointerHover>(hovered, static (handler, news) => handler.OnPointerExit(news));
        hovered = over;
        SendEvent<IPointerHover>(over, static (handler, news) => handler.OnPointerEnter(news));
    }

    /// <summary>
    /// Returns the nearest scene object at a point on the screen, or null. Objects that don't handle pointer events are ignored.
    /// </summary>
    private SceneObject? FindInWorld(Vector2 point)
    {
        if (world.Visuals.MainCamera is not { } camera) return null;
        var (origin, direction) = camera.GetRayThrough(point);
        world.Physics.RaycastAll(origin, direction, hits, includeTriggers: true);
        foreach (var hit in hits)
        {
            if (hit.Object.Layer == Layer.UI || FindHandlingObject(hit.Object, HandlesPointerEvents) is null) continue;
            news.WorldPoint = hit.Point;
            return hit.Object;
        }
        return null;
    }

    private static bool HandlesPointerEvents(Component component) =>
        component is IPointerDown or IPointerUp or IPointerClick or IPointerHeld or IPointerHover or IDragged;

    private static SceneObject? FindHandlingObject(SceneObject? start, Func<Component, bool> handles)
    {
        for (var at = start; at is not null; at = at.Parent)
            foreach (var component in at.ComponentList)
                if (component.IsRunning && handles(component)) return at;
        return null;
    }

    private void SendEvent<T>(SceneObject? target, Action<T, PointerEvent> handle) where T : class
    {
        for (var at = target; at is not null; at = at.Parent)
        {
            var told = false;
            for (var i = 0; i < at.ComponentList.Count; i++)
            {
                if (at.ComponentList[i] is not (T handler and Component { IsRunning: true })) continue;
                InvokeHandler(handler, handle);
                told = true;
            }
            if (told) return;
        }
    }

    private void InvokeHandler<T>(T handler, Action<T, PointerEvent> handle)
    {
        try
        {
            handle(handler, news);
        }
        catch (Exception failure)
        {
            world.Log.Exception(failure, handler);
        }
    }
}
