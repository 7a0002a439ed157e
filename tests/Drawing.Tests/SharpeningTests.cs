namespace Drawing.Tests;

public class SharpeningTests
{
    [Fact]
    public void Slow_frames_are_less_sharp_until_they_are_quick_again()
    {
        var sharpening = new Sharpening();
        Assert.Equal(1, After(0.016f));
        var first = After(0.05f);
        var second = After(0.05f);
        Assert.True(first < 1 && second < first);
        // 0.03 seconds per frame is neither slow nor fast, so the sharpness doesn't change.
        Assert.Equal(second, After(0.03f));
        Assert.Equal(first, After(0.016f));
        Assert.Equal(1, After(0.016f));
        // A single very long frame, as when the game is paused for a moment, doesn't reduce the sharpness.
        sharpening.Follow(5);
        Assert.Equal(1, After(0.016f));

        float After(float seconds)
        {
            for (var i = 0; i < 100; i++) sharpening.Follow(seconds);
            return sharpening.Share;
        }
    }
}
