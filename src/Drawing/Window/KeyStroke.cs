namespace Drawing;

/// <summary>A key that goes down or up, as X11 tells it.</summary>
internal readonly record struct KeyStroke(uint Symbol, uint Code, uint Modifiers, uint Time, bool IsDown);
