using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>A box of the system itself, for when the game has no window to speak in.</summary>
public static unsafe class SystemMessage
{
    /// <summary>Returns once the player has read it, or at once where there is no screen.</summary>
    public static void Show(string title, string text) => SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null);
}
