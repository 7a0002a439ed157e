namespace Engine.Tests;

/// <summary>A component for tests that records which of its hooks are called, and in which order.</summary>
public sealed class Recorder : Component
{
    public string Label = "";
    public Recorder? Other;
    public List<SceneObject> Rows = [];
    public Signal Pressed = new();

    [NotASetting]
    public static readonly AsyncLocal<List<string>> Log = new();

    public static List<string> Take()
    {
        var taken = Log.Value ?? [];
        Log.Value = [];
        return taken;
    }

    public void Press(int number) => Note($"press {number}");

    protected override void OnCreate() => Note("create");

    protected override void OnEnable() => Note("enable");

    protected override void OnStart() => Note("start");

    protected override void OnStep() => Note("step");

    protected override void OnFrame() => Note("frame");

    protected override void OnAfterFrame() => Note("after");

    protected override void OnDisable() => Note("disable");

    protected override void OnDestroy() => Note("destroy");

    private void Note(string what) => (Log.Value ??= []).Add(Label + what);
}
