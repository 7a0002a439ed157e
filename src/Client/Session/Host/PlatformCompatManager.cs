using System.Globalization;

namespace Client;

/// <summary>Connects the game with the program and the system that it runs on.</summary>
public sealed class PlatformCompatManager : SingletonPersistent<PlatformCompatManager>
{
    private readonly TaskFactory reports = new(new TaskSingleScheduler());
    private bool hasInit;

    public static string PlatformName => "Android";

    /// <summary>Runs actions from other threads on the main thread, once per frame.</summary>
    public MainThreadWorker mainThreadWorker { get; } = new();

    public GameRoomManager gameRoomManager => field ??= new GameRoomManager(this);

    /// <summary>Whether the game's window is hidden.</summary>
    [NotASetting]
    public bool IsPause { get; private set; }

    public ScreenOrientation Orientation => World.Surface.IsPortrait ? ScreenOrientation.Portrait : ScreenOrientation.LandscapeLeft;

    private IHostApp Host => ClientSettings.Current.HostApp;

    public void Init()
    {
        if (hasInit) return;
        hasInit = true;
        gameRoomManager.Init();
    }

    /// <summary>Returns whether quitting ends only the game, because the program around it keeps running.</summary>
    public bool IsSingleProcess() => true;

    public bool IsGameRoom() => Host.Start.startupType == StartupType.GameRoom;

    public void QuitProcess() => Host.Quit();

    public void GetServicesUrl(out string url, out string port, out string gmPort) =>
        (url, port, gmPort) = (Host.Start.hostUrl, Host.Start.hostPort, Host.Start.gmPort);

    public ServerType GetServiceType() => Host.Start.debugServices ? ServerType.Debug : ServerType.Dev;

    /// <summary>Returns no microphone names, because they aren't available on desktop computers.</summary>
    public string[] GetAudioRecordingSource() => [];

    /// <param name="onSaved">Receives whether the picture was saved, and its path or an error message.</param>
    public void SaveImage(string path, Action<bool, string>? onSaved)
    {
        var host = Host;
        Task.Run(() =>
        {
            try
            {
                var saved = host.SavePicture(path);
                mainThreadWorker.RunOnMainThread(() => onSaved?.Invoke(true, saved));
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                mainThreadWorker.RunOnMainThread(() => onSaved?.Invoke(false, $"error {failure.Message}"));
            }
        });
    }

    /// <summary>Does nothing, because desktop computers can't vibrate.</summary>
    public void Vibrate(int style) { }

    public void Vibrate(float intensity, float duration) { }

    /// <summary>Passes a report to the host app in the background. Its fields must not change afterwards.</summary>
    public void TrackPoint(string eventName, Dictionary<string, string> fields)
    {
        var host = Host;
        reports.StartNew(() => host.Track(eventName, fields));
    }

    /// <summary>Rotates the screen.</summary>
    /// <param name="force">Whether to rotate it even outside the host app's voice room.</param>
    public void SetOrientation(ScreenOrientation orientation, bool force)
    {
        if (!force && !HostAppInfo.Instance.IsInVoiceRoom) return;
        World.Surface.IsPortrait = orientation is ScreenOrientation.Portrait or ScreenOrientation.PortraitUpsideDown;
        gameRoomManager.SetOrientation(orientation);
    }

    /// <summary>Does nothing, because this service is needed until the program ends.</summary>
    public override void Clear() { }

    protected override void OnStart() => mainThreadWorker.Start();

    protected override void OnFrame()
    {
        if (hasInit) mainThreadWorker.Update();
    }

    protected override void OnAppPause(bool paused)
    {
        if (paused == IsPause) return;
        IsPause = paused;
        if (!GameService.CheckNull()) GameService.Instance.SyncVeldPause(paused);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        (reports.Scheduler as IDisposable)?.Dispose();
    }
}
