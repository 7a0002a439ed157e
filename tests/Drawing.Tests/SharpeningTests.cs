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
        // It is neither slow nor quick, and the picture stays as it is.
        Assert.Equal(second, After(0.03f));
        Assert.Equal(first, After(0.016f));
        Assert.Equal(1, After(0.016f));
        // The game stood still for a moment.
        sharpening.Follow(5);
        Assert.Equal(1, After(0.016f));

        float After(float seconds)
        {
            for (var i = 0; i < 100; i++) sharpening.Follow(seconds);
            return sharpening.Share;
        }
    }
}
