using System.Numerics;

namespace Engine;

/// <summary>The state of the mouse, fingers and keys in the current frame.</summary>
public sealed class InputState
{
    /// <summary>How long the pointer must stay still to count as inactive, in seconds.</summary>
    private const double PointerIdleTime = 0.5;

    private readonly HashSet<Key> held = [];
    private readonly HashSet<Key> before = [];
    private readonly List<Touch> touches = [];
    private readonly World world;
    private readonly Pointer first;
    private readonly Pointer second;
    private Vector2 lastPointer;
    private double lastPointerActivity = double.NegativeInfinity;

    internal InputState(World world)
    {
        this.world = world;
        first = new Pointer(world, 0);
        second = new Pointer(world, 1) { Other = first };
        first.Other = second;
    }

    /// <summary>The raw input, which the application's window fills in before each frame.</summary>
    public InputFrame Frame { get; } = new();

    public Vector2 PointerPosition => Frame.PointerPosition;

    /// <summary>The fingers on the screen, at most two, sorted by ID. A held left mouse button counts as a finger.</summary>
    public IReadOnlyList<Touch> Touches => touches;

    /// <summary>The current drag with the right mouse button, or null. It turns the camera.</summary>
    public Touch? RightDrag { get; private set; }

    /// <summary>Whether the pointer was over a window, a button or another UI element at the beginning of the frame.</summary>
    public bool IsOverUi { get; private set; }

    /// <summary>Whether the player is using a mouse and a keyboard instead of a touchscreen.</summary>
    public bool HasMouse { get; private set; } = true;

    /// <summary>Puts text on the system's clipboard. The application's window provides this function.</summary>
    public Action<string>? CopyToClipboard { get; set; }

    /// <summary>The text field or other control that receives key presses, or null.</summary>
    public Component? Focus
    {
        get => field.IsAlive() && field.IsRunning ? field : null;
        set;
    }

    /// <summary>Whether the player has moved the pointer or pressed something in the last half second.</summary>
    public bool IsPointerActive => world.Time.RealNow - lastPointerActivity < PointerIdleTime;

    /// <summary>Returns whether the mouse is over a UI rectangle, or a finger is touching it.</summary>
    public bool IsPointingAt(UIRect rect) =>
        ((!Frame.IsFinger || Frame.IsLeftButtonDown) && rect.Contains(PointerPosition))
            || (Frame.SecondFinger is { } finger && rect.Contains(finger));

    public bool IsAnyKeyDown => held.Count > 0;

    public IReadOnlySet<Key> KeysDown => held;

    public bool IsDown(Key key) => held.Contains(key);

    /// <summary>Whether a window is covering the game. Keys don't move the character then.</summary>
    public bool IsCoveredByWindow { get; set; }

    /// <summary>Returns whether a key is held while the player isn't typing or using a window.</summary>
    public bool IsHeldForGame(Key key) => Focus is null && !IsCoveredByWindow && IsDown(key);

    public bool WasPressed(Key key) => held.Contains(key) && !before.Contains(key);

    public bool WasReleased(Key key) => !held.Contains(key) && before.Contains(key);

    /// <summary>Marks a key press as handled, so that no other code reacts to it in this frame.</summary>
    public void MarkHandled(Key key)
    {
        before.Add(key);
        Frame.KeyStrokes.Remove(key);
    }

    /// <summary>Marks a touch as handled, so that it doesn't move the camera or the character.</summary>
    public void MarkHandled(Touch touch) => (touch.Id == 0 ? first : second).MarkTouchHandled();

    /// <summary>Processes the input of this frame, and notifies the objects under the pointer.</summary>
    internal void ProcessFrame()
    {
        // Copy the keys one by one, because the set's own methods would allocate memory in every frame.
        before.Clear();
        foreach (var key in held) before.Add(key);
        held.Clear();
        foreach (var key in Frame.HeldKeys) held.Add(key);
        foreach (var key in Frame.PressedKeys) before.Remove(key);
        if (held.Count > 0) HasMouse = true;
        else if (Frame.PointerPosition != lastPointer || Frame.IsLeftButtonDown) HasMouse = !Frame.IsFinger;
        if (Frame.PointerPosition != lastPointer || Frame.IsLeftButtonDown || Frame.SecondFinger is not null)
            lastPointerActivity = world.Time.RealNow;
        lastPointer = Frame.PointerPosition;
        touches.Clear();
        IsOverUi = first.UpdateAndCheckIsOverUi(Frame.PointerPosition, Frame.IsLeftButtonDown, !Frame.IsFinger, Frame.Wheel, touches);
        second.UpdateAndCheckIsOverUi(Frame.SecondFinger ?? second.Position, Frame.SecondFinger is not null, false, 0, touches);
        UpdateRightDrag();
    }

    /// <summary>Cancels presses on an object that is about to be reused, such as a row of a list.</summary>
    internal void CancelPressesOn(SceneObject reusedObject)
    {
        first.CancelPressesOn(reusedObject);
        second.CancelPressesOn(reusedObject);
    }

    private void UpdateRightDrag()
    {
        var place = Frame.PointerPosition;
        RightDrag = (RightDrag, Frame.IsRightButtonDown) switch
        {
            (null or { Phase: TouchPhase.Ended }, false) => null,
            (null or { Phase: TouchPhase.Ended }, true) => new Touch(Touch.RightButton, TouchPhase.Began, place, place, IsOverUi),
            ({ } drag, false) => drag with { Phase = TouchPhase.Ended, Position = place },
            ({ } drag, true) => drag with { Phase = place == drag.Position ? TouchPhase.Stationary : TouchPhase.Moved, Position = place },
        };
    }
}
