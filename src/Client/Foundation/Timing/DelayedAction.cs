namespace Client;

/// <summary>Runs actions later, unless the component that needs them has been destroyed.</summary>
public static class DelayedAction
{
    /// <summary>
    /// Runs an action after a delay in game time, unless the component has been destroyed. Returns an ID for
    /// <see cref="TimerScheduler.StopTimer"/>.
    /// </summary>
    public static int RunAfter(this Component owner, int milliseconds, Action action) =>
        TimerScheduler.Instance.DelayCall(milliseconds, () =>
    {
        if (owner.IsAlive) action();
    });

    /// <summary>
    /// Runs an action at a time on the server's clock, unless the component has been destroyed. Returns an ID for
    /// <see cref="TimerScheduler.StopTimer"/>.
    /// </summary>
    public static int RunAt(this Component owner, long serverTime, Action action) => TimerScheduler.Instance.CallAt(serverTime, () =>
    {
        if (owner.IsAlive) action();
    });

    public static void DestroyAfter(this SceneObject thing, int milliseconds) =>
        TimerScheduler.Instance.DelayCall(milliseconds, () => Util.DestroySceneObject(thing));
}
