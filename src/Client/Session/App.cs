using SimpleTweenFramework;

namespace Client;

/// <summary>Functions for returning to the start scene, or for leaving the game.</summary>
public static class App
{
    /// <summary>Leaves the scene, and begins again at the start scene. The connection and the player's data are kept.</summary>
    public static void QuitToGameEntry(Action? onUnload = null)
    {
        FormTeamDataManager.Instance.MarkCurrentRoundAsLeft();
        ClearCurrentScene();
        foreach (var running in World.Current.FindAll<StartSceneLoader>()) running.Stop();
        new SceneObject(nameof(StartSceneLoader)).Add<StartSceneLoader>().ChangeToStartScene(() =>
        {
            Clear(false);
            onUnload?.Invoke();
        });
    }

    /// <param name="deep">Whether to also clear what survives a return to the start scene, such as the connection.</param>
    public static void Clear(bool deep)
    {
        if (!SoundManager.CheckNull()) SoundManager.Instance.StopAllEffects();
        if (!GameManager.CheckNull()) GameManager.Instance.Clear();
        if (!DownloadManager.CheckNull()) DownloadManager.Instance.Clear();
        if (!TimerScheduler.CheckNull()) TimerScheduler.Instance.Clear();
        if (!SubGameManager.CheckNull()) SubGameManager.Instance.Clear();
        if (!DataManager.CheckNull()) DataManager.Instance.Reset();
        if (!SimpleTween.CheckNull()) SimpleTween.Instance.Clear();
        if (deep && !HeartBeatManager.CheckNull()) HeartBeatManager.Instance.Clear();
        AutoStatic<IOnClear>.ClearAll(!deep);
        AutoStatic<IClearable>.ClearAll(!deep);
    }

    /// <summary>Leaves voice rooms and ends the connection, because the program around the game may keep running.</summary>
    public static void ClearMin()
    {
        if (!GameManager.CheckNull()) GameManager.Instance.ClearMin();
        GameService.Clear();
    }

    public static void Quit()
    {
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_LEAVE);
        var platform = PlatformCompatManager.Instance;
        if (platform.IsSingleProcess()) ClearMin();
        else Clear(true);
        platform.QuitProcess();
    }

    /// <summary>Leaves the current mini-game and its lobby, and returns to the start scene.</summary>
    public static void ForceQuitSubGame()
    {
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom) GameService.Instance.ExitSubGame(SubGameManager.RealGameType);
        GameService.Instance.OnCSHouseExit(true);
        QuitToGameEntry();
    }

    public static void ClearCurrentScene()
    {
        if (!GameManager.CheckNull()) GameManager.Instance.ClearScene();
        if (!SceneMan.CheckNull()) SceneMan.Instance.ClearCurrentSceneController();
        if (!SubGameManager.CheckNull()) SubGameManager.Instance.ClearCurrentScene();
        GameService.Instance.ExitScene();
    }
}
