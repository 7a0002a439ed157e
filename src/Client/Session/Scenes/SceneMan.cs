using System.Collections;

namespace Client;

/// <summary>Changes from one scene to another, and keeps track of the current scene.</summary>
public sealed class SceneMan : SingletonPersistent<SceneMan>
{
    private readonly Dictionary<SceneType, DefProto.SceneInfo> SceneInfoDict = [];
    private SceneController? sceneController;
    private SceneLoad? _async;

    /// <summary>The next scene change, or null. The current scene change stops early if another one is waiting.</summary>
    private Change? waiting;
    private bool isChanging;

    /// <summary>The current step of the scene change, for error reports. Any thread may read this.</summary>
    public static string SceneChangeProgress => (string?)World.Current.Services.Get<TraceMark>() ?? "";

    public string sceneInfo
    {
        get => SceneChangeProgress;
        set => World.Services.Set<TraceMark>(value);
    }

    /// <summary>Changes to another scene behind a loading screen.</summary>
    /// <param name="progress">Returns the loading progress as a percentage. Called in every frame, with its last result, until it returns
    /// 100. The new scene starts then.</param>
    /// <param name="finished">Runs when the new scene has started, but is still covered by the loading screen.</param>
    public void ChangeNextScene(
        string? next, Func<int, int>? progress = null, Action? finished = null,
        Func<int, int>? postProgress = null, Action? postFinished = null,
        bool showLoading = true, Action? onUnload = null) =>
        UIManager.Instance.ShowChangeSceneLoading(() =>
        {
            waiting = new Change(next, progress, finished, postProgress, postFinished, onUnload);
            if (!isChanging) StartRoutine(OnChangeNextScene());
        });

    public void ClearCurrentSceneController()
    {
        EndSceneController();
        World.Routines.StopAll(Object);
        (waiting, isChanging) = (null, false);
    }

    public SceneController? GetCurrentSceneController() => sceneController;

    public T? GetCurrentSceneController<T>() where T : SceneController => sceneController as T;

    public SceneType GetCurrentSceneType() => sceneController?.sceneType ?? SceneType.None;

    public SceneType GetActiveSceneType() => SceneNameToType(World.Scenes.LoadedScene);

    /// <summary>Creates the controller of the current scene, if it needs one.</summary>
    public void InitSceneController(string? sceneName)
    {
        EndSceneController();
        var type = SceneNameToType(sceneName);
        if (type != SceneType.None && SceneControllers.Create(type) is { } made) sceneController = made;
    }

    public void UpdateSceneInfo(string serverSceneType, DefProto.SceneInfo info) =>
        SceneInfoDict[ServiceSceneTypeToSceneType(serverSceneType)] = info;

    public long GetSceneCreateTime(SceneType type) => SceneInfoDict.GetValueOrDefault(type)?.CreateTimestamp ?? 0;

    public long GetServiceSceneID(SceneType type) => SceneInfoDict.GetValueOrDefault(type)?.SceneUid ?? 0;

    public static SceneType SceneNameToType(string? sceneName) => FindSceneType(row => row.Name == sceneName);

    public static SceneType SceneServerNameToType(string? serverName) => FindSceneType(row => row.ServerType == serverName);

    public static SceneType ServiceSceneTypeToSceneType(string? serviceType) => FindSceneType(row => row.ServerType == serviceType);

    public static string? SceneTypeToName(SceneType type) => FindSceneRow(row => row.ID == (int)type)?.Name;

    public static string? SceneTypeToUName(SceneType type) => FindSceneRow(row => row.ID == (int)type)?.UName;

    public static string? SceneNameToUName(string? sceneName) => FindSceneRow(row => row.Name == sceneName)?.UName;

    public static string? SceneTypeToServiceSceneType(SceneType type) => FindSceneRow(row => row.ID == (int)type)?.ServerType;

    public static string? ServiceSceneTypeToName(string? serviceType) => FindSceneRow(row => row.ServerType == serviceType)?.Name;

    public static string? ServiceSceneTypeToUName(string? serviceType) => FindSceneRow(row => row.ServerType == serviceType)?.UName;

    protected override void OnStart() => World.Scenes.GetAssetPath = name =>
        FindSceneRow(row => row.Name == name) is { ScenePath.Length: > 0 } scene ? $"{scene.ScenePath}/{name}" : $"Assets/Scenes/{name}";

    private static TableSceneInfo? FindSceneRow(Predicate<TableSceneInfo> condition) => TableManager.Instance.GetSceneInfo(condition);

    private static SceneType FindSceneType(Predicate<TableSceneInfo> condition) =>
        (SceneType)(FindSceneRow(condition)?.ID ?? (int)SceneType.None);

    private void EndSceneController()
    {
        if (sceneController is null) return;
        sceneController.Clear();
        EventDispatcher.RemoveListenersOf(sceneController);
        sceneController = null;
    }

    private IEnumerator OnChangeNextScene()
    {
        isChanging = true;
        while (waiting is { } change)
        {
            waiting = null;
            var steps = Run(change);
            while (steps.MoveNext()) yield return steps.Current;
        }
        isChanging = false;
    }

    /// <summary>Performs one scene change. Stops early if a newer one is waiting, but never while a scene is loading.</summary>
    private IEnumerator Run(Change change)
    {
        var next = change.Next;
        if (_async is { } pending)
        {
            pending.IsAllowed = true;
            yield return pending;
            _async = null;
        }
        if (!string.IsNullOrEmpty(next))
        {
            UIManager.Instance.ClearAllWindows(false);
            EndSceneController();
            sceneInfo = "loadingEmptyTo:" + next;
            yield return _async = World.Scenes.LoadLater("Scene_Empty");
            _async = null;
            if (waiting is not null) yield break;
            SoundManager.Instance.StopAllEffects();
            change.OnUnload?.Invoke();
            if (ResourceManager.Instance.UseBundleLoad()) ResourceManager.Instance.CheckSceneBundleLoadState(next);
            sceneInfo = "loading:" + next;
            _async = World.Scenes.LoadLater(next, isAllowed: change.Progress is null);
        }
        for (var done = change.Progress?.Invoke(0) ?? 100; done < 100 && waiting is null; done = change.Progress!(done)) yield return null;
        if (_async is { } load)
        {
            load.IsAllowed = true;
            yield return load;
            _async = null;
        }
        World.Assets.ClearCache();
        if (waiting is not null) yield break;
        InitSceneController(next);
        sceneInfo = "loaded:" + next;
        change.Finished?.Invoke();
        for (var done = change.PostProgress?.Invoke(0) ?? 100; done < 100 && waiting is null; done = change.PostProgress!(done))
            yield return null;
        // Keep the loading screen until the players in the scene are known. Otherwise, the scene would look empty.
        while (GameService.Instance.IsEnteringScene && waiting is null) yield return null;
        if (waiting is not null) yield break;
        UIManager.Instance.HideChangeSceneLoading();
        yield return null;
        change.PostFinished?.Invoke();
        sceneInfo = next ?? "";
    }

    private sealed record Change(
        string? Next, Func<int, int>? Progress, Action? Finished, Func<int, int>? PostProgress, Action? PostFinished, Action? OnUnload);

    private sealed class TraceMark;
}
