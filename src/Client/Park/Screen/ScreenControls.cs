namespace Client;

/// <summary>Parts of the main screen that are of no use to somebody who is taken up by something.</summary>
[Flags]
public enum ScreenControls
{
    None = 0,

    /// <summary>The stick, and the buttons to jump and to use one's hands.</summary>
    Moving = 1,

    /// <summary>The buttons in the upper right corner.</summary>
    Menu = 2,
    All = Moving | Menu,

    /// <summary>The player's card and the couple's bag: what needs the whole width has no room beside them.</summary>
    Card = 4,
}
