/*
 * Runs the start scene along one of two paths. Unless the startup type is GameRoom, OnStart only
 * switches to the loading screen. For GameRoom, BeginDownload starts a BundleDownload whose events
 * set the target of the progress bar, and EnterFormTeam then loads the tables and connects to the
 * server. OnFrame moves the bar and calls Login once the bar is full, the download has finished
 * and the connection is up; Login opens the mini-game's lobby. The flag isFakeLoading is true
 * while the bar runs, and OnFrame does nothing without it.
 */
using DefProto;

namespace Client;

/// <summary>Controls the start scene. It prepares the game, and then opens the park or a mini-game's lobby.</summary>
public sealed class GameLoader : SingletonOnce<GameLoader>
{
    /// <summary>
    /// The share of the bar that may fill per unit of World.Time.Delta. At 1, even an instant
    /// download takes one full unit to show.
    /// </summary>
    private const float downloadProgressSpeed = 1;

    public ResourceDownloadingController ResourceLoadingGo;
    public SceneObject FakeLoadingGo;
    public SceneObject UIRootRect;
    public SceneObject FormTeamBundleDownloadSliderGo;
    public Slider FormTeamBundleDownloadSlider;
    public Button FormTeamBundleDownloadRetryBtn;
    public Button homeButton;
    public Text FormTeamBundleDownloadTipText;

    private BundleDownload? download;
    /// <summary>
    /// The target of the bar, from 0 to 1. OnFrame moves the visible value towards it.
    /// </summary>
    private float currentDownloadProgress;
    private bool isFakeLoading;
    /// <summary>
    /// Set by the first EnterFormTeam and not reset, so a repeated download neither connects again
    /// nor adds the disconnect listener twice.
    /// </summary>
    private bool sendConnect;
    private SceneObject? FormTeamViewGo;

    /// <summary>Shows a message in the design of the current mini-game, unless the same message is already open.</summary>
    public void ShowTip(string text, Action? closeAction = null, Action<SceneObject>? onLoaded = null)
    {
        if (UIRootRect.GetAllBelow<UIFormTeamTip>().Exists(tip => tip.TipContent.Value == text)) return;
        // Without a table row, a path or a loadable view, a plain message box takes over. It still
        // runs closeAction, but not onLoaded, which needs a view.
        if (FindMiniGameRow()?.TipPath is not { } path || Show(path) is not { } view)
        {
            UIManager.Instance.ShowMsgBox(text, "好的", _ => closeAction?.Invoke());
            return;
        }
        SetTip(view, text, closeAction);
        onLoaded?.Invoke(view);
    }

    public void ShowTipWithOutQuit(string text) =>
        SetTip(Show("Assets/GameRes/NewUI/CommonPop/Prefabs/ui_tip_without_quit.prefab"), text, null);

    /// <summary>Shows the rules of the current mini-game, unless they are already open.</summary>
    public SceneObject? ShowHelp() =>
        UIRootRect.GetBelow<UIFormTeamHelp>()?.Object ?? (FindMiniGameRow()?.HelpPath is { } path ? Show(path) : null);

    public void NoticeAndQuit(string text) => ParkConnection.ShowReasonAndLeave(text, () => ShowTip(text, () => App.QuitToGameEntry()));

    /// <summary>
    /// Either the code or the message text is enough to recognise a full slot or a game that is
    /// already running.
    /// </summary>
    public void JoinGame(int slotId) => GameService.Instance.OnCSHouseGameJoin(slotId, null, (code, message) =>
    {
        if (code == "OBE-100003" || message == "slot is full") ShowTip("当前位置已满");
        else if (code == "OBE-100011" || message == "the game is in gaming") ShowTip("当前房间游戏正在进行中，暂时无法加入，请稍后重试。");
    });

    /// <summary>Closes the lobby, and continues to the mini-game.</summary>
    public void EnterGameFlowFromFormTeamView()
    {
        // Stop listening first, so that a later disconnect no longer opens the lobby's messages
        // over the mini-game.
        RemoveDisconnectListener();
        UIManager.Instance.ClearAllWindows(false);
        Util.DestroySceneObject(FormTeamViewGo);
        ShowLoadingScreen();
    }

    public void OnRetryBtnClick()
    {
        ShowDownloadProgress();
        BeginDownload();
    }

    public void OnHomeBtnClick() => ParkConnection.ReturnToOwnPark();

    protected override void OnStart()
    {
        PlatformCompatManager.Instance.Init();
        PlatformCompatManager.Instance.SetOrientation(ScreenOrientation.Portrait, true);
        HostAppInfo.Instance.InitAccountInfo();
        SceneMan.Instance.sceneInfo = "Scene_Start";
        GlobalLogException.Instance.Init();
        FormTeamDataManager.Instance.GameUid = 0;
        var report = SingletonStatic<HasReportOBStart>.Instance;
        if (!report.hasReportOBStart)
        {
            TrackPointManager.TrackBeforeLogin("ob_start");
            report.hasReportOBStart = true;
        }
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom) OnRetryBtnClick();
        else ShowLoadingScreen();
        StartRoutine(ReportLoaded());

        static System.Collections.IEnumerator ReportLoaded()
        {
            yield return Wait.Seconds(0.2f);
            SubGameStateManager.Instance.CallAndroidVeldLoadSuccess();
        }
    }

    protected override void OnFrame()
    {
        if (!isFakeLoading) return;
        var bar = FormTeamBundleDownloadSlider;
        // The bar never passes the real progress: at 0.40 with a target of 0.50 and a Delta of
        // 0.02 it moves to 0.42, and it waits at 0.50 until the target rises.
        bar.Value = Math.Clamp(bar.Value + World.Time.Delta * downloadProgressSpeed, 0, currentDownloadProgress);
        FormTeamBundleDownloadTipText.Value = $"加载中 {(int)(bar.Value * 100)}%";
        // The connection may come up later than the download ends, so a full bar keeps waiting
        // here until all three conditions hold.
        if (bar.Value < 1 || download is not { HasFinished: true } || !GameService.Instance.ConnectOk) return;
        // Cleared before the login, or the next frame would send another one while the reply is
        // pending.
        isFakeLoading = false;
        Login();
    }

    protected override void OnDestroy()
    {
        RemoveDisconnectListener();
        base.OnDestroy();
    }

    private static void SetTip(SceneObject? view, string text, Action? closeAction)
    {
        // A view that failed to load, or that has no UIFormTeamTip, is ignored.
        if (view?.Get<UIFormTeamTip>() is not { } tip) return;
        tip.SetTip(text);
        tip.SetCloseCallback(closeAction);
    }

    private static TableSubGame? FindMiniGameRow() => TableManager.Instance.GetSubGame(row => row.GameID == HostAppInfo.Instance.GameId);

    private SceneObject? Show(string templatePath)
    {
        // A failed load gives null, which callers use to fall back or to do nothing.
        var view = ResourceManager.Instance.LoadSceneObject(templatePath);
        view?.SetParent(UIRootRect);
        return view;
    }

    private void ShowLoadingScreen()
    {
        // Hide the lobby's progress bar, because the loading screen has its own in the same place.
        FakeLoadingGo.IsActive = FormTeamBundleDownloadSliderGo.IsActive = false;
        ResourceLoadingGo.Object.IsActive = true;
    }

    private void ShowDownloadProgress()
    {
        isFakeLoading = true;
        FakeLoadingGo.IsActive = false;
        // Target and bar go back to 0 together. Otherwise a bar left full by an earlier attempt
        // could count as finished.
        currentDownloadProgress = FormTeamBundleDownloadSlider.Value = 0;
        FormTeamBundleDownloadSliderGo.IsActive = true;
        FormTeamBundleDownloadRetryBtn.Object.IsActive = false;
        homeButton.Object.IsActive = ParkConnection.IsVisitingFriend;
    }

    private void BeginDownload()
    {
        // Only one download is kept. The local variable below lets the callbacks tell their own
        // attempt from a later one, which replaces the field.
        download?.Cancel();
        var current = download = new BundleDownload(info => info.GameRoomFormTeamNeedLoadGameIds.Contains(HostAppInfo.Instance.GameId));
        download.Progressed += progress =>
        {
            // After a failed download, keep the error message until the next attempt makes progress.
            if (!isFakeLoading && !current.HasFailed) ShowDownloadProgress();
            currentDownloadProgress = progress;
        };
        download.Finished += () =>
        {
            // OnFrame logs in only while the bar is running, so a download that finishes after the
            // bar was stopped has to start it again.
            if (!isFakeLoading) ShowDownloadProgress();
            EnterFormTeam();
        };
        download.Failed += () =>
        {
            // The check passed along tells whether this attempt is still the latest, which is no
            // longer so once the player has pressed retry.
            if (ParkConnection.IsRemotePark) StartRoutine(ParkConnection.RetryAfterPause(() => download == current, BeginDownload));
            FormTeamBundleDownloadRetryBtn.Object.IsActive = true;
            FormTeamBundleDownloadTipText.Value = ParkConnection.ExplainDownloadProblem("<color=red>下载失败，请重试</color>");
            // Stops OnFrame, which would otherwise overwrite the error text with a percentage in
            // the next frame.
            isFakeLoading = false;
        };
        // Started after the events are connected, so that no early progress or failure is missed.
        StartRoutine(download.Run());
    }

    private void EnterFormTeam()
    {
        // Fills the target even if the last progress event was below 1, because OnFrame waits for
        // a full bar.
        currentDownloadProgress = 1;
        TableManager.Instance.LoadBundleTableFromBundle();
        TableManager.Instance.LoadTables();
        // The tables above are loaded after each finished download, but the connection is
        // requested only once.
        if (sendConnect) return;
        sendConnect = true;
        var service = GameService.Instance;
        if (!service.ConnectOk)
        {
            service.Setup();
            service.ConnectServer();
        }
        service.AddListenerOnDisconnected(OnDisconnected);
    }

    private void Login()
    {
        // A session that is already logged in goes straight to the lobby, without another request
        // or heartbeat start.
        if (GameService.Instance.IsLogin)
        {
            ShowFormTeamView();
            return;
        }
        // Taken just before the request, so that the heartbeat starts with the login's round trip
        // as its first delay: sent at 1000 and answered at 1120 gives 120 milliseconds.
        var begin = TimeUtil.GetLocalTimeStampToMilliseconds();
        GameService.Instance.Login(CSLogin.Types.Type.House, "", reply =>
        {
            if (reply.User is null)
            {
                NoticeAndQuit("登陆异常，请退出重进。");
                return;
            }
            // The reply may come after the scene has gone. Only the lobby depends on this object;
            // the account data and the heartbeat are set up in either case.
            if (IsAlive) ShowFormTeamView();
            var data = DataManager.Instance;
            data.OnLoginSuccess(reply);
            if (reply.LabGroup.Count > 0)
                data.QualifyingRewardABC = reply.LabGroup.GetValueOrDefault((int)LabGroup.Types.Type.TqualifyingReward) ?? "";
            GameService.Instance.FetchRechargeInfo(HostAppInfo.Instance.biz, PlatformCompatManager.PlatformName, data.UpdateRecharge);
            RechargeManager.Instance.Init();
            HeartBeatManager.Instance.StartHeartBeat(TimeUtil.GetLocalTimeStampToMilliseconds() - begin);
        }, (code, msg) =>
        {
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_LOGIN_FAIL, ("code", code), ("msg", msg));
            NoticeAndQuit(GameManager.GetLoginErrorText(code, msg));
        });
    }

    private void ShowFormTeamView()
    {
        // Registered before the lobby view is created, so that the data manager is already
        // listening when the view appears.
        FormTeamDataManager.Instance.RegisterEvent();
        if (FindMiniGameRow()?.UIPath is { } path)
        {
            FormTeamViewGo = Show(path);
            return;
        }
        // An unknown mini-game has no window for messages, so show the message in the loading text.
        FormTeamBundleDownloadTipText.Value = "没有找到这个游戏。";
        homeButton.Object.IsActive = true;
    }

    private void OnDisconnected(bool canRetry)
    {
        UIManager.Instance.ClearAllWindows(true);
        // Visitors and players with a farewell message get ParkConnection's question, whose two
        // actions both quit here. For others, closing the tip reconnects if a retry is possible,
        // and quits if not.
        if (ParkConnection.IsVisitingFriend || GameService.Instance.FarewellMessage is not null)
            ParkConnection.AskAfterDisconnect(canRetry, () => App.QuitToGameEntry(), () => App.QuitToGameEntry());
        else if (canRetry) ShowTip("网络异常，请保持网络通畅后重试。", () => GameService.Instance.ConnectServer());
        else ShowTip("网络异常，请保持网络通畅后重新进入。", () => App.QuitToGameEntry());
    }

    private void RemoveDisconnectListener()
    {
        // OnDestroy may run when GameService no longer exists, so check before using its Instance.
        if (!GameService.CheckNull()) GameService.Instance.RemoveListenerOnDisconnected(OnDisconnected);
    }

    /// <summary>
    /// Remembers that the start of the game has been reported, so that a return to the start scene doesn't report it again.
    /// </summary>
    public sealed class HasReportOBStart : IClearable, ISurvivesSoftClear
    {
        public bool hasReportOBStart;

        public bool HandleBySelf => true;

        public bool HasCleared() => false;

        /// <summary>
        /// After a full clear the flag is false again, so the next start is reported as a new one.
        /// </summary>
        public void Clear() => hasReportOBStart = false;
    }
}
