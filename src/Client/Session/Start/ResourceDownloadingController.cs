/*
 * Takes the player from the first bundle download to the point where the game takes over. OnStart
 * goes through OnClickRetry into BeginDownload. A finished download leads to BeginPreload,
 * OnAllComplete and EnterGame, while a failed one can start again at BeginDownload. The download
 * field marks the current attempt, preLoadCount tells when preloading is over, and isFinished lets
 * the final steps run once. Preloading comes before the tables, because OnAllComplete reads a
 * table from a bundle.
 */
using System.Text.Json;

namespace Client;

/// <summary>Downloads and loads everything that the game needs, and then enters the park or a mini-game.</summary>
public sealed class ResourceDownloadingController : Component
{
    public Slider sliderProgress;
    public Text textProgress;
    public Button btnRetry;
    public Button btnHome;
    public SceneObject panelDownload;
    public SceneObject panelPreload;
    public SceneObject loadingAnimGo;
    public Text? TipText;

    /// <summary>
    /// The latest attempt. Its identity matters, because a delayed retry compares it with the
    /// attempt that failed.
    /// </summary>
    private BundleDownload? download;
    private int preLoadCount;
    private bool isFinished;

    public void OnClickRetry()
    {
        btnRetry.Object.IsActive = false;
        btnHome.Object.IsActive = ParkConnection.IsVisitingFriend;
        sliderProgress.Value = 0;
        textProgress.Value = "正在检查更新";
        BeginDownload();
    }

    public void OnClickHome() => ParkConnection.ReturnToOwnPark();

    protected override void OnStart()
    {
        PlatformCompatManager.Instance.Init();
        OnClickRetry();
        ShowRandomTips();
    }

    /// <summary>
    /// A normal startup goes by a flag on the bundle. Any other startup checks whether the bundle
    /// lists the current game's ID, so that ID must be set by the time this filter runs.
    /// </summary>
    private static bool IsNeededToStart(BundleFileInfo bundle) => HostAppInfo.Instance.CurrentStartupType == StartupType.Normal
        ? bundle.NormalStartupNeedLoad
        : bundle.GameRoomStartupNeedLoadGameIds.Contains(SubGameManager.RealGameID);

    private void BeginDownload()
    {
        panelDownload.IsActive = true;
        loadingAnimGo.IsActive = true;
        panelPreload.IsActive = false;
        download?.Cancel();
        // The condition for a delayed retry needs this local copy. If the player presses retry
        // during the pause, the field refers to a newer object, the comparison gives false, and
        // the failed attempt no longer counts as current.
        var current = download = new BundleDownload(IsNeededToStart);
        download.Progressed += progress =>
        {
            sliderProgress.Value = progress;
            textProgress.Value = $"已完成: {(int)(progress * 100)}%";
        };
        download.Finished += BeginPreload;
        download.Failed += () =>
        {
            btnRetry.Object.IsActive = true;
            textProgress.Value = ParkConnection.ExplainDownloadProblem("下载失败，请重试.");
            if (ParkConnection.IsRemotePark) StartRoutine(ParkConnection.RetryAfterPause(() => download == current, BeginDownload));
        };
        StartRoutine(download.Run());
    }

    private void BeginPreload()
    {
        panelDownload.IsActive = false;
        panelPreload.IsActive = true;
        var bundles = ResourceManager.Instance.remoteBundleQuery!.FileInfoDict.Values.Where(
            info => info.Preload == 1 && download!.IsBundleNeeded(info)).ToList();
        // The count is set before the first PreloadBundle call, so a callback that runs at once
        // can't bring it to zero early. With three bundles it goes 3, 2, 1, 0, and the last
        // callback continues. With no bundles there would be no callback, so the next step is
        // called directly.
        preLoadCount = bundles.Count;
        if (preLoadCount == 0) OnAllComplete();
        foreach (var bundle in bundles)
        {
            BundleManager.Instance.PreloadBundle(bundle.File, _ =>
            {
                if (--preLoadCount == 0) OnAllComplete();
            });
        }
    }

    private void OnAllComplete()
    {
        // A second pass through preloading could end here again, and the game must not be entered
        // twice.
        if (isFinished) return;
        isFinished = true;
        TableManager.Instance.LoadBundleTableFromBundle();
        var isBilliards = HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom
            && SubGameManager.RealGameType == SubGameType.Billiard;
        // If the opponents' screen opens, its endAction enters the game later. If not, control
        // falls through to the direct way in.
        if (isBilliards && TryShowBillairdVs()) return;
        if (ResourceManager.Instance.IsOtherBuild && ClientSettings.Current.HostApp.IsFirstCallAfterEnteringPark())
            ParkConnection.WarnAboutOtherVersion(EnterGame);
        else EnterGame();
    }

    /// <summary>
    /// Shows the two opponents before a game of billiards, and then enters the game. Returns false if their screen can't be loaded.
    /// </summary>
    private bool TryShowBillairdVs()
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/Team/Billiard/Prefabs/BilliardVS.prefab")
            ?.Get<BilliardVS>() is not { } splash)
            return false;
        splash.Object.SetParent(Object.Parent);
        splash.endAction += () =>
        {
            splash.Object.Destroy();
            EnterGame();
        };
        return true;
    }

    private void EnterGame()
    {
        TableManager.Instance.LoadTables();
        var isNormal = HostAppInfo.Instance.CurrentStartupType == StartupType.Normal;
        // Parkour connects to the server like a normal start, even when it is opened as a game
        // room.
        if (isNormal || SubGameManager.RealGameType == SubGameType.Parkour)
        {
            PlatformCompatManager.Instance.SetOrientation(ScreenOrientation.LandscapeLeft, isNormal);
            GameManager.Instance.InitAndConnectServer();
            return;
        }
        // A game without a row in the table doesn't match the pattern and gets landscape.
        var isPortrait = TableManager.Instance.GetSubGame(row => row.GameID == SubGameManager.RealGameID) is { IsPortrait: true };
        PlatformCompatManager.Instance.SetOrientation(isPortrait ? ScreenOrientation.Portrait : ScreenOrientation.LandscapeLeft, false);
        SubGameManager.Instance.InitAndLoadGame();
    }

    private void ShowRandomTips()
    {
        if (TipText is null || ResourceManager.Instance.LoadWithAssetPath<TextAsset>("Config/game_tips") is not { } file) return;
        var all = JsonSerializer.Deserialize<GameTipsInfo[]>(file.Text, JsonFields.Options) ?? [];
        var game = HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom ? SubGameManager.RealGameID : 0;
        // The last entry for the current game wins, then the last general one with ID 0. If there
        // is no entry or its list is null, the text stays as it is.
        var tips = (all.LastOrDefault(info => info.GameId == game) ?? all.LastOrDefault(info => info.GameId == 0))?.Tips ?? [];
        // The first tip is shown only if there are no others.
        if (tips.Length > 0) TipText.Value = tips[tips.Length == 1 ? 0 : World.Random.Next(1, tips.Length)];
    }

    private sealed class GameTipsInfo
    {
        /// <summary>
        /// System.Text.Json skips fields by default, so reading these depends on the options given
        /// to Deserialize. An entry that omits the ID counts as general.
        /// </summary>
        public long GameId = 0;
        public string[] Tips = [];
    }
}
