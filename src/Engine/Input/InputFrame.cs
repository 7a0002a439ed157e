using System.Numerics;

namespace Engine;

/// <summary>What the player did since the last frame, as the window or a script saw it.</summary>
public sealed class InputFrame
{
    /// <summary>The mouse in surface units, y from the bottom. It counts as a finger while its left button is held.</summary>
    public Vector2 Pointer { get; set; }

    /// <summary>The pointer is a finger, which is only there while it presses.</summary>
    public bool IsFinger { get; set; }

    /// <summary>Where a second finger presses, beside the first one or the mouse.</summary>
    public Vector2? SecondFinger { get; set; }

    public bool LeftButton { get; set; }

    public bool RightButton { get; set; }

    public bool MiddleButton { get; set; }

    /// <summary>Turns of the wheel, away from the player positive.</summary>
    public float Wheel { get; set; }

    /// <summary>All keys that are held, those that an input method has taken, too.</summary>
    public HashSet<Key> Keys { get; } = [];

    /// <summary>Keys that have gone down since the last frame. One that was held before has been let go in between.</summary>
    public List<Key> Presses { get; } = [];

    /// <summary>Keys pressed since the last frame, repeats of a held key included, for text fields. None is an input method's.</summary>
    public List<Key> Strokes { get; } = [];

    /// <summary>Text that was typed, composed or pasted since the last frame.</summary>
    public string Text { get; set; } = "";

    /// <summary>
    /// What is being composed, such as pinyin for which no letters are chosen yet. Keys belong to the input method
    /// meanwhile.
    /// </summary>
    public string Composition { get; set; } = "";
}
