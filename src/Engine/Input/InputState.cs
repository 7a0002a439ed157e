using System.Numerics;

namespace Engine;

/// <summary>
/// What the player does with mouse and keys, settled for the whole frame. The left mouse button is touch 0 and the right
/// one touch 1, from press to release.
/// </summary>
public sealed class InputState
{
    private readonly HashSet<Key> held = [];
    private readonly HashSet<Key> before = [];
    private readonly List<Touch> touches = [];
    private readonly Pointer[] pointers;
    private Vector2 lastPointer;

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

    public IReadOnlySet<Key> KeysDown => held;

    public bool IsDown(Key key) => held.Contains(key);

    /// <summary>A key is held for the game, and not for a text.</summary>
    public bool Steers(Key key) => Focus is null && IsDown(key);

    public bool WasPressed(Key key) => held.Contains(key) && !before.Contains(key);

    public bool WasReleased(Key key) => !held.Contains(key) && before.Contains(key);

    /// <summary>Whoever acts on a press keeps it from all that look for it later in the frame.</summary>
    public void Take(Key key)
    {
        before.Add(key);
        Frame.Strokes.Remove(key);
    }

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
        lastPointer = Frame.Pointer;
        touches.Clear();
        IsOverUi = pointers[0].Dispatch(Frame, Frame.LeftButton, touches);
        pointers[1].Dispatch(Frame, Frame.RightButton, touches);
    }
}
