/*
 * Checks that the window's size outlives the world drawn in it: the first TestWindow resizes the
 * SharedWindow and is disposed, and a second one in the same frame must draw at that size.
 */
using SDL;
using static SDL.SDL3;

namespace Drawing.Tests;

[Collection("window")]
public sealed unsafe class DesktopTests
{
    [WindowFact]
    public void Window_keeps_the_size_chosen_by_the_player_when_the_world_is_replaced()
    {
        using var frame = new SharedWindow();
        using (var first = new TestWindow(frame: frame))
        {
            var handle = SDL_GL_GetCurrentWindow();
            SDL_SetWindowSize(handle, 500, 300);
            SDL_SyncWindow(handle);
            first.RunFrames().Dispose();
        }
        using var second = new TestWindow(frame: frame);
        second.Camera.Background = TestWindow.Red;
        using var picture = second.RunFrames();
        Assert.Equal((500, 300), (picture.Width, picture.Height));
        // The red background in the middle shows that the second world has drawn this picture.
        Assert.Equal(255, picture.GetPixel(250, 150).Red);
    }
}
