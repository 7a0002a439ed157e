namespace Drawing;

/// <summary>A key that was pressed or released, as reported by X11.</summary>
internal readonly record struct KeyStroke(uint Symbol, uint Code, uint Modifiers, uint Time, bool IsDown)
{
    /// <summary>If one of these modifier keys is held, a letter is a command instead of text.</summary>
    private const uint Control = 1 << 2, Alt = 1 << 3, Super = 1 << 6;

    /// <summary>The character that the key types, or null if it types none.</summary>
    public char? Character =>
        (Modifiers & (Control | Alt | Super)) == 0 && Symbol is >= ' ' and <= '~' or >= 0xA0 and <= 0xFF ? (char)Symbol : null;
}
