namespace Client;

/// <summary>A bar that shows how long the player still has to wait until a fish bites.</summary>
public sealed class ParkFishingProgress : UITopWindow<ParkFishingProgress.Arg>
{
    public Slider progress;

    private Arg arg = new();

    protected override void OnOpened(Arg? arg)
    {
        this.arg = arg ?? new Arg();
        progress.Value = 0;
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (arg.IsFinish) End();
        else progress.Value = arg.Progress;
    }

    private void OnExitScene(SceneType next) => End();

    private void End()
    {
        Close();
        Release();
    }

    public sealed class Arg
    {
        /// <summary>Milliseconds until the fish bites, counted from <see cref="startTimeStamp"/>.</summary>
        public long duration;
        public long startTimeStamp;

        public bool IsFinish => Elapsed >= duration;

        public float Progress => Math.Clamp(Elapsed / (float)duration, 0, 1);

        private long Elapsed => TimeUtil.GetServerTimeStampToMilliseconds_FromCache() - startTimeStamp;
    }
}
