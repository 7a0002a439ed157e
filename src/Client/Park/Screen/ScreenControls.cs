namespace Client;

/// <summary>Parts of the main screen that can be hidden while the player is busy.</summary>
[Flags]
public enum ScreenControls
{
    None = 0,

    /// <summary>The joystick, and the buttons for jumping and grabbing.</summary>
    Moving = 1,

    /// <summary>The buttons in the upper right corner.</summary>
    Menu = 2,
    All = Moving | Menu,

    /// <summary>The player's card and the couple's lucky bag.</summary>
    Card = 4,
}
