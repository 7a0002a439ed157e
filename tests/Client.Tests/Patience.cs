namespace Client.Tests;

/// <summary>Waits up to a minute for other threads, because they can be slow on a busy machine.</summary>
internal static class Patience
{
    public static void WaitUntil(Func<bool> condition, string failureMessage = "It has not come to that.") =>
        Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromMinutes(1)), failureMessage);
}
