/*
 * Writes one line to a log shared by the recorders of a test for each hook the engine calls, so
 * that a test can compare the exact order across several objects. The hooks and Press go through
 * AddToLog, and TakeLog hands the lines over and starts afresh.
 */
namespace Engine.Tests;

/// <summary>A component for tests that records which of its hooks are called, and in which order.</summary>
public sealed class Recorder : Component
{
    public string Label = "";
    public Recorder? Other;
    public List<SceneObject> Rows = [];
    public Signal Pressed = new();

    /// <summary>
    /// An AsyncLocal gives each test's flow its own list, so tests that run in parallel don't mix
    /// their lines.
    /// </summary>
    [NotASetting]
    public static readonly AsyncLocal<List<string>> Log = new();

    /// <summary>
    /// The caller owns the returned list, since later hooks write to a new one. Without any hooks
    /// so far, it is empty.
    /// </summary>
    public static List<string> TakeLog()
    {
        var taken = Log.Value ?? [];
        Log.Value = [];
        return taken;
    }

    public void Press(int number) => AddToLog($"press {number}");

    protected override void OnCreate() => AddToLog("create");

    protected override void OnEnable() => AddToLog("enable");

    protected override void OnStart() => AddToLog("start");

    protected override void OnStep() => AddToLog("step");

    protected override void OnFrame() => AddToLog("frame");

    protected override void OnAfterFrame() => AddToLog("after");

    protected override void OnDisable() => AddToLog("disable");

    protected override void OnDestroy() => AddToLog("destroy");

    private void AddToLog(string hook) => (Log.Value ??= []).Add(Label + hook);
}
