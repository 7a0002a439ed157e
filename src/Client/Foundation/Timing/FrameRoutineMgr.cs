/*
 * Wraps each routine started by StartRoutine in SafeRoutine, which the world's scheduler runs and
 * which advances the routine step by step. A RoutineProxy in a shared map holds the routine's
 * state under its name, and the stop, suspend and resume methods only set flags on it. SafeRoutine
 * reads these flags when it is resumed, so a stop takes effect then and not in the middle of a
 * step.
 */
using System.Collections;

namespace Client;

/// <summary>Runs routines for code without a component of its own. Routines can be stopped or paused by their name.</summary>
public sealed class FrameRoutineMgr : SingletonPersistent<FrameRoutineMgr>, IStartsWithWorld
{
    private const int MaxExpectedRoutines = 1000;

    private static Dictionary<string, RoutineProxy> Map => SingletonStatic<StaticVar>.Instance.mCoroutionMap;

    public void Init() { }

    public static Routine StartRoutine(IEnumerator routine, string name = "", SceneObject? owner = null)
    {
        if (Map.Count > MaxExpectedRoutines) LogUtil.LogError($"{Map.Count} routines run at once.");
        if (string.IsNullOrEmpty(name)) name = GetUniqueName("routine");
        // A name belongs to one routine at a time: a duplicate is logged, the older routine is
        // stopped, and the new one takes over its name.
        if (Map.ContainsKey(name))
        {
            LogUtil.LogError($"{name}, 失败!");
            StopRoutine(name);
        }
        // The routine ends when its owner is no longer alive; without an owner, this depends on
        // the manager's own object.
        var proxy = new RoutineProxy(name, routine, owner ?? Instance.Object);
        Map[name] = proxy;
        return World.Current.Routines.Start(SafeRoutine(proxy), Instance.Object);
    }

    public static void StopRoutine(string name)
    {
        if (Map.Remove(name, out var proxy)) proxy.Finish();
    }

    public static void StopAllRoutines()
    {
        // Finish each proxy before the map is emptied, because SafeRoutine watches its proxy and
        // would keep running if only the entry were gone.
        foreach (var proxy in Map.Values) proxy.Finish();
        Map.Clear();
    }

    public static void SuspendRoutine(string name) => SetRunning(name, false);

    public static void ResumeRoutine(string name) => SetRunning(name, true);

    public static bool HasRoutine(string name) => Map.ContainsKey(name);

    /// <summary>
    /// The counter separates names that are made within the same clock tick.
    /// </summary>
    public static string GetUniqueName(string prefix) =>
        $"{prefix}_{SingletonStatic<StaticVar>.Instance.endfix++}_{World.Current.Time.UtcNow.Ticks}";

    public static void DelayCall(float delaySeconds, Action action)
    {
        StartRoutine(Wait());

        IEnumerator Wait()
        {
            yield return Engine.Wait.Seconds(delaySeconds);
            action();
        }
    }

    /// <summary>
    /// Bypasses the map, so StopAllRoutines doesn't cancel the action.
    /// </summary>
    public static void CallEndOfFrame(Action? action)
    {
        World.Current.Routines.Start(Wait(), Instance.Object);

        IEnumerator Wait()
        {
            yield return Engine.Wait.EndOfFrame;
            action?.Invoke();
        }
    }

    public override void OnClear() => StopAllRoutines();

    private static void SetRunning(string name, bool running)
    {
        if (Map.TryGetValue(name, out var proxy)) proxy.IsRunning = running;
    }

    private static IEnumerator SafeRoutine(RoutineProxy proxy)
    {
        while (true)
        {
            // Before the first step Current is null, which counts as nothing to wait for, so the
            // routine starts at once.
            if (proxy.CanAdvance && !proxy.Steps.MoveNext()) proxy.Finish();
            if (proxy.IsFinished)
            {
                // Another routine may have taken the name since this one was stopped, so remove
                // the entry only if it still holds this proxy.
                if (Map.TryGetValue(proxy.Name, out var known) && known == proxy) Map.Remove(proxy.Name);
                yield break;
            }
            // While the routine is paused or its condition isn't met, this yields the same object
            // again without advancing.
            yield return proxy.Steps.Current;
        }
    }

    public sealed class StaticVar : IClearable
    {
        public Dictionary<string, RoutineProxy> mCoroutionMap = [];
        public int endfix;

        public bool HasCleared() => false;

        public void Clear()
        {
            endfix = 0;
            mCoroutionMap.Clear();
        }
    }

    public sealed class RoutineProxy(string name, IEnumerator steps, SceneObject owner)
    {
        private bool isFinished;

        public string Name => name;

        public IEnumerator Steps => steps;

        public bool IsFinished => isFinished || !owner.IsAlive;

        public bool IsRunning { get; set; } = true;

        /// <summary>
        /// Whether the routine's next step can run. Checks only conditions of type IYieldObject, because the engine checks all others.
        /// </summary>
        public bool CanAdvance => !IsFinished && IsRunning && (steps.Current as IYieldObject)?.IsDone() != false;

        public void Finish() => isFinished = true;
    }
}
