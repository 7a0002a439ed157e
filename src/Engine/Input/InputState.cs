using System.Numerics;

namespace Engine;

/// <summary>
/// What the player does with mouse, fingers and keys, settled for the whole frame. The left mouse button is a finger from press to
/// release. The right one only looks around.
/// </summary>
public sealed class InputState
{
    /// <summary>A hand that has rested for so long isn't on its way to press something, in seconds.</summary>
    private const double Pause = 0.5;

    private readonly HashSet<Key> held = [];
    private readonly HashSet<Key> before = [];
    private readonly List<Touch> touches = [];
    private readonly World world;
    private readonly Pointer first;
    private readonly Pointer second;
    private Vector2 lastPointer;
    private double lastDeed = double.NegativeInfinity;

    internal InputState(World world)
    {
        this.world = world;
        first = new Pointer(world, 0);
        second = new Pointer(world, 1) { Other = first };
        first.Other = second;
    }

    /// <summary>What the window fills in before each frame.</summary>
    public InputFrame Frame { get; } = new();

    public Vector2 Position => Frame.Pointer;

    /// <summary>Up to two, by their ids.</summary>
    public IReadOnlyList<Touch> Touches => touches;

    /// <summary>The drag of the right mouse button, which presses nothing.</summary>
    public Touch? RightDrag { get; private set; }

    /// <summary>The pointer is over a window, whatever closes in this frame.</summary>
    public bool IsOverUi { get; private set; }

    /// <summary>The player has a mouse and keys; else they point with fingers.</summary>
    public bool HasMouse { get; private set; } = true;

    /// <summary>Takes what the player copies; the window puts it on the system's clipboard.</summary>
    public Action<string>? Copy { get; set; }

    /// <summary>The control that keys go to, if any.</summary>
    public Component? Focus
    {
        get => field.IsAlive() && field.IsRunning ? field : null;
        set;
    }

    /// <summary>The player moves the mouse or presses: what opens now may get a click that was meant for something else.</summary>
    public bool IsPointing => world.Time.RealNow - lastDeed < Pause;

    /// <summary>The mouse is over it, or a finger presses there.</summary>
    public bool PointsAt(UIRect rect) =>
        ((!Frame.IsFinger || Frame.LeftButton) && rect.Contains(Position)) || (Frame.SecondFinger is { } finger && rect.Contains(finger));

    public bool IsAnyKeyDown => held.Count > 0;

    public IReadOnlySet<Key> KeysDown => held;

    public bool IsDown(Key key) => held.Contains(key);

    /// <summary>A window stands before the game: whoever reads there steers nothing behind it.</summary>
    public bool IsCovered { get; set; }

    /// <summary>A key is held for the game, and not for a text or a window.</summary>
    public bool Steers(Key key) => Focus is null && !IsCovered && IsDown(key);

    public bool WasPressed(Key key) => held.Contains(key) && !before.Contains(key);

    public bool WasReleased(Key key) => !held.Contains(key) && before.Contains(key);

    /// <summary>Whoever acts on a press keeps it from all that look for it later in the frame.</summary>
    public void Take(Key key)
    {
        before.Add(key);
        Frame.Strokes.Remove(key);
    }

    /// <summary>Whoever acts on a press keeps it, until it ends, from all that only look for one beside the windows.</summary>
    public void Take(Touch touch) => (touch.Id == 0 ? first : second).Keep();

    /// <summary>Takes over the frame's input and tells it to windows first, then to the world.</summary>
    internal void Dispatch()
    {
        // Joining whole sets would allocate.
        before.Clear();
        foreach (var key in held) before.Add(key);
        held.Clear();
        foreach (var key in Frame.Keys) held.Add(key);
        foreach (var key in Frame.Presses) before.Remove(key);
        if (held.Count > 0) HasMouse = true;
        else if (Frame.Pointer != lastPointer || Frame.LeftButton) HasMouse = !Frame.IsFinger;
        if (Frame.Pointer != lastPointer || Frame.LeftButton || Frame.SecondFinger is not null) lastDeed = world.Time.RealNow;
        lastPointer = Frame.Pointer;
        touches.Clear();
        IsOverUi = first.Dispatch(Frame.Pointer, Frame.LeftButton, !Frame.IsFinger, Frame.Wheel, touches);
        second.Dispatch(Frame.SecondFinger ?? second.Position, Frame.SecondFinger is not null, false, 0, touches);
        FollowRightButton();
    }

    /// <summary>What was pressed there serves for something else from now on, which nobody has pressed.</summary>
    internal void Forget(SceneObject thing)
    {
        first.Forget(thing);
        second.Forget(thing);
    }

    private void FollowRightButton()
    {
        var place = Frame.Pointer;
        RightDrag = (RightDrag, Frame.RightButton) switch
        {
            (null or { Phase: TouchPhase.Ended }, false) => null,
            (null or { Phase: TouchPhase.Ended }, true) => new Touch(Touch.RightButton, TouchPhase.Began, place, place, IsOverUi),
            ({ } drag, false) => drag with { Phase = TouchPhase.Ended, Position = place },
            ({ } drag, true) => drag with { Phase = place == drag.Position ? TouchPhase.Stationary : TouchPhase.Moved, Position = place },
        };
    }
}
