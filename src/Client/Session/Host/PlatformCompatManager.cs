using System.Globalization;

namespace Client;

/// <summary>The one way from the game to whatever it runs on.</summary>
public sealed class PlatformCompatManager : SingletonPersistent<PlatformCompatManager>
{
    private readonly TaskFactory reports = new(new TaskSingleScheduler());
    private bool hasInit;

    public static string PlatformName => "Android";

    /// <summary>Brings what other threads have to say into the frames.</summary>
    public MainThreadWorker mainThreadWorker { get; } = new();

    public GameRoomManager gameRoomManager => field ??= new GameRoomManager(this);

    /// <summary>The game's window is out of sight.</summary>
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

    /// <summary>The player's own quit ends only the visit when the host runs more than the game.</summary>
    public bool IsSingleProcess() => true;

    public bool IsGameRoom() => Host.Start.startupType == StartupType.GameRoom;

    public void QuitProcess() => Host.Quit();

    public void GetServicesUrl(out string url, out string port, out string gmPort) =>
        (url, port, gmPort) = (Host.Start.hostUrl, Host.Start.hostPort, Host.Start.gmPort);

    public ServerType GetServiceType() => Host.Start.debugServices ? ServerType.Debug : ServerType.Dev;

    /// <summary>The names of the devices that record; the game is told of none here.</summary>
    public string[] GetAudioRecordingSource() => [];

    /// <param name="action">Gets whether it worked, and where the picture is or what went wrong.</param>
    public void SaveImage(string path, Action<bool, string>? action)
    {
        var host = Host;
        Task.Run(() =>
        {
            try
            {
                var saved = host.SavePicture(path);
                mainThreadWorker.RunOnMainThread(() => action?.Invoke(true, saved));
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                mainThreadWorker.RunOnMainThread(() => action?.Invoke(false, $"error {failure.Message}"));
            }
        });
    }

    /// <summary>Desks don't shake.</summary>
    public void Vibrate(int style) { }

    public void Vibrate(float intensity, float duration) { }

    /// <summary>Hands a report on. Its fields must not change any more.</summary>
    public void TrackPoint(string eventName, Dictionary<string, string> map)
    {
        var host = Host;
        reports.StartNew(() => host.Track(eventName, map));
    }

    /// <summary>Turns the screen: always when forced, else only while the player sits in the host's voice room.</summary>
    public void SetOrientation(ScreenOrientation orientation, bool force)
    {
        if (!force && !HostAppInfo.Instance.IsInVoiceRoom) return;
        World.Surface.IsPortrait = orientation is ScreenOrientation.Portrait or ScreenOrientation.PortraitUpsideDown;
        gameRoomManager.SetOrientation(orientation);
    }

    /// <summary>Nothing to clear: it stays for as long as the program runs.</summary>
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
