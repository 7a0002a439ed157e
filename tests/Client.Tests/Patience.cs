namespace Client.Tests;

/// <summary>Waits for other threads, which a busy machine keeps waiting for long.</summary>
internal static class Patience
{
    public static void Until(Func<bool> condition, string otherwise = "It has not come to that.") =>
        Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromMinutes(1)), otherwise);
}
