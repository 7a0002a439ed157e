namespace Client;

/// <summary>What is to happen later ends with whom it is for. Mini-games and scenes have an After of their own.</summary>
public static class DelayedAction
{
    /// <summary>Does something after so many milliseconds of the game, unless the component has gone by then.</summary>
    /// <returns>The number by which <see cref="TimerScheduler.StopTimer"/> calls it off.</returns>
    public static int After(this Component owner, int milliseconds, Action action) => TimerScheduler.Instance.DelayCall(milliseconds, () =>
    {
        if (owner.IsAlive) action();
    });

    /// <summary>Does something at a moment of the server's clock, unless the component has gone by then.</summary>
    /// <inheritdoc cref="After" path="/returns"/>
    public static int At(this Component owner, long serverTime, Action action) => TimerScheduler.Instance.CallAt(serverTime, () =>
    {
        if (owner.IsAlive) action();
    });

    public static void DestroyAfter(this SceneObject thing, int milliseconds) =>
        TimerScheduler.Instance.DelayCall(milliseconds, () => Util.DestroySceneObject(thing));
}
