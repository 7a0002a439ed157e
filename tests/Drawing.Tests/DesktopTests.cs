using SDL;
using static SDL.SDL3;

namespace Drawing.Tests;

/// <summary>Tests how the game's window behaves on the desktop.</summary>
[Collection("window")]
public sealed unsafe class DesktopTests
{
    [WindowFact]
    public void A_window_stays_as_the_player_left_it_while_one_world_follows_another()
    {
        using var frame = new WindowFrame();
        using (var first = new TestWindow(frame: frame))
        {
            var handle = SDL_GL_GetCurrentWindow();
            SDL_SetWindowSize(handle, 500, 300);
            SDL_SyncWindow(handle);
            first.Run().Dispose();
        }
        using var second = new TestWindow(frame: frame);
        second.Camera.Background = TestWindow.Red;
        using var picture = second.Run();
        Assert.Equal((500, 300), (picture.Width, picture.Height));
        Assert.Equal(255, picture.GetPixel(250, 150).Red);
    }
}
