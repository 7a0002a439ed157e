using System.Numerics;

namespace Engine;

/// <summary>
/// What the player does with mouse and keys, settled for the whole frame. The left mouse button is touch 0 and the right
/// one touch 1, from press to release.
/// </summary>
public sealed class InputState
{
    /// <summary>A pointer that has moved, or waited elsewhere, for so many frames without a button belongs to a mouse: a finger never hovers.</summary>
    private const int HoversOfMouse = 4;

    /// <summary>A press so far from the last one, without a way there, is a finger.</summary>
    private const float Leap = 150;

    private readonly HashSet<Key> held = [];
    private readonly HashSet<Key> before = [];
    private readonly List<Touch> touches = [];
    private readonly Pointer[] pointers;
    private Vector2 lastPointer;
    private Vector2 lastHeld;
    private int hovers;
    private bool wasHeld;

    internal InputState(World world) => pointers = [new Pointer(world, 0), new Pointer(world, 1)];

    /// <summary>What the window fills in before each frame.</summary>
    public InputFrame Frame { get; } = new();

    public Vector2 Position => Frame.Pointer;

    public IReadOnlyList<Touch> Touches => touches;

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

    public bool IsAnyKeyDown => held.Count > 0;

    public bool IsDown(Key key) => held.Contains(key);

    public bool WasPressed(Key key) => held.Contains(key) && !before.Contains(key);

    public bool WasReleased(Key key) => !held.Contains(key) && before.Contains(key);

    /// <summary>Takes over the frame's input and tells it to windows first, then to the world.</summary>
    internal void Dispatch()
    {
        // Joining whole sets would allocate.
        before.Clear();
        foreach (var key in held) before.Add(key);
        held.Clear();
        foreach (var key in Frame.Keys) held.Add(key);
        HasMouse |= held.Count > 0;
        LookAtHand();
        touches.Clear();
        IsOverUi = pointers[0].Dispatch(Frame, Frame.LeftButton, touches);
        pointers[1].Dispatch(Frame, Frame.RightButton, touches);
    }

    /// <summary>The window reports a finger as a mouse; only the way it moves tells them apart.</summary>
    private void LookAtHand()
    {
        var isHeld = Frame.LeftButton || Frame.RightButton;
        if (isHeld)
        {
            // The leap itself may have been seen in the frame before.
            if (!wasHeld && hovers < 2 && Vector2.Distance(Frame.Pointer, lastHeld) > Leap) HasMouse = false;
            lastHeld = Frame.Pointer;
            hovers = 0;
        }
        else if ((Frame.Pointer != lastPointer || Vector2.Distance(Frame.Pointer, lastHeld) > Leap) && ++hovers == HoversOfMouse)
        {
            HasMouse = true;
        }
        (lastPointer, wasHeld) = (Frame.Pointer, isHeld);
    }
}
