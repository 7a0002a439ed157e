namespace Drawing.Tests;

public class SharpeningTests
{
    [Fact]
    public void Picture_is_less_sharp_only_while_frames_are_slow()
    {
        var sharpening = new AdaptiveResolution();
        Assert.Equal(1, GetSharpnessAfterFrames(0.016f));
        var first = GetSharpnessAfterFrames(0.05f);
        var second = GetSharpnessAfterFrames(0.05f);
        Assert.True(first < 1 && second < first);
        // 0.03 seconds per frame is neither slow nor fast, so the sharpness doesn't change.
        Assert.Equal(second, GetSharpnessAfterFrames(0.03f));
        Assert.Equal(first, GetSharpnessAfterFrames(0.016f));
        Assert.Equal(1, GetSharpnessAfterFrames(0.016f));
        // A single very long frame, as when the game is paused for a moment, doesn't reduce the sharpness.
        sharpening.RecordFrameTime(5);
        Assert.Equal(1, GetSharpnessAfterFrames(0.016f));

        float GetSharpnessAfterFrames(float seconds)
        {
            for (var i = 0; i < 100; i++) sharpening.RecordFrameTime(seconds);
            return sharpening.Factor;
        }
    }
}
