namespace Client;

/// <summary>Reports every error that is logged, on any thread, to the host app.</summary>
public sealed class GlobalLogException : Singleton<GlobalLogException>, IOnClear
{
    private bool inited;

    /// <summary>Goes along with reports of failures in building a course.</summary>
    public string extraInfo { get; set; } = "";

    public override bool HandleBySelf => true;

    public void Init()
    {
        if (inited) return;
        inited = true;
        World.Current.Log.Written += HandleLog;
    }

    public void OnClear() => World.Current.Log.Written -= HandleLog;

    private void HandleLog(LogLine line)
    {
        if (line.Kind < LogKind.Error) return;
        var data = new Dictionary<string, string> { { "msg", line.Text }, { "stack", line.Stack }, { "scene_info", SceneMan.Trace } };
        if (line.Stack.Contains("CreateChunk", StringComparison.Ordinal)) data["extra_info"] = extraInfo;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_LOG_ERROR, data);
    }
}
