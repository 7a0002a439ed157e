namespace Client;

/// <summary>Reports every logged error to the host app, from any thread.</summary>
public sealed class GlobalLogException : Singleton<GlobalLogException>, IOnClear
{
    private World? world;

    /// <summary>Extra information for error reports about building a parkour course.</summary>
    public string extraInfo { get; set; } = "";

    public override bool HandleBySelf => true;

    public void Init()
    {
        if (world is not null) return;
        world = World.Current;
        world.Log.Written += HandleLog;
    }

    public void OnClear()
    {
        if (world is not null) world.Log.Written -= HandleLog;
    }

    private void HandleLog(LogLine line)
    {
        if (line.Kind < LogKind.Error) return;
        // Enter the game's world first, because the error may come from a thread outside it.
        using var _ = world!.Enter();
        var data = new Dictionary<string,
        string> { { "msg", line.Text }, { "stack", line.Stack }, { "scene_info", SceneMan.SceneChangeProgress } };
        if (line.Stack.Contains("CreateChunk", StringComparison.Ordinal)) data["extra_info"] = extraInfo;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_LOG_ERROR, data);
    }
}
