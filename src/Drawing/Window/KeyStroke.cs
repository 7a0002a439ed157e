namespace Drawing;

/// <summary>A key that goes down or up, as X11 tells it.</summary>
internal readonly record struct KeyStroke(uint Symbol, uint Code, uint Modifiers, uint Time, bool IsDown)
{
    /// <summary>All but Shift and the locks make a command of a letter.</summary>
    private const uint Control = 1 << 2, Alt = 1 << 3, Super = 1 << 6;

    /// <summary>What it writes by itself, if anything: letters have the numbers that they have everywhere.</summary>
    public char? Letter =>
        (Modifiers & (Control | Alt | Super)) == 0 && Symbol is >= ' ' and <= '~' or >= 0xA0 and <= 0xFF ? (char)Symbol : null;
}
