using System.Numerics;

namespace Engine;

/// <summary>The player's input since the last frame. It comes from the application's window, or from a test script.</summary>
public sealed class InputFrame
{
    /// <summary>The position of the mouse or the first finger, in surface units from the bottom left.</summary>
    public Vector2 PointerPosition { get; set; }

    /// <summary>Whether the pointer is a finger instead of a mouse.</summary>
    public bool IsFinger { get; set; }

    /// <summary>The position of a second finger on the screen, or null if there is none.</summary>
    public Vector2? SecondFinger { get; set; }

    public bool IsLeftButtonDown { get; set; }

    public bool IsRightButtonDown { get; set; }

    public bool IsMiddleButtonDown { get; set; }

    /// <summary>How far the mouse wheel was turned. Positive values mean that it was turned away from the player.</summary>
    public float Wheel { get; set; }

    /// <summary>All keys that are being held, including those that an input method is using.</summary>
    public HashSet<Key> HeldKeys { get; } = [];

    /// <summary>Keys that were pressed since the last frame, even if they have already been released.</summary>
    public List<Key> PressedKeys { get; } = [];

    /// <summary>Key presses for text fields, including repeats while a key is held. Keys that an input method uses are left out.</summary>
    public List<Key> KeyStrokes { get; } = [];

    /// <summary>Text that was typed, composed or pasted since the last frame.</summary>
    public string Text { get; set; } = "";

    /// <summary>Unfinished text in an input method, such as pinyin for which the player hasn't chosen characters yet.</summary>
    public string Composition { get; set; } = "";
}
