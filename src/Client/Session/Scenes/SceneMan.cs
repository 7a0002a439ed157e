using System.Collections;

namespace Client;

/// <summary>Changes scenes, and knows which one stands.</summary>
public sealed class SceneMan : SingletonPersistent<SceneMan>
{
    private readonly Dictionary<SceneType, DefProto.SceneInfo> SceneInfoDict = [];
    private SceneController? sceneController;
    private SceneLoad? _async;

    /// <summary>How far the last change of scenes has come. Read from any thread.</summary>
    public static string Trace => (string?)World.Current.Services.Get<TraceMark>() ?? "";

    public string sceneInfo
    {
        get => Trace;
        set => World.Services.Set<TraceMark>(value);
    }

    /// <summary>Goes to another scene behind the loading view.</summary>
    /// <param name="progress">Called each frame with its last answer until it says 100; the scene waits for it.</param>
    /// <param name="finished">Runs when the scene stands; the loading view still covers it.</param>
    public void ChangeNextScene(
        string? next, Func<int, int>? progress = null, Action? finished = null, Func<int, int>? postProgress = null, Action? postFinished = null,
        bool showLoading = true, Action? onUnload = null) =>
        UIManager.Instance.ShowChangeSceneLoading(() => StartRoutine(OnChangeNextScene(next, progress, finished, postProgress, postFinished, onUnload)));

    public void ClearCurrentSceneController()
    {
        EndSceneController();
        World.Routines.StopAll(Object);
    }

    public SceneController? GetCurrentSceneController() => sceneController;

    public T? GetCurrentSceneController<T>() where T : SceneController => sceneController as T;

    public SceneType GetCurrentSceneType() => sceneController?.sceneType ?? SceneType.None;

    public SceneType GetActiveSceneType() => SceneNameToType(World.Scenes.Active);

    /// <summary>Makes the controller of the scene that stands. Mini-games have none.</summary>
    public void InitSceneController(string? name)
    {
        EndSceneController();
        var type = SceneNameToType(name);
        if (type != SceneType.None && SceneControllers.Make(type) is { } made) sceneController = made;
    }

    public void UpdateSceneInfo(string serverType, DefProto.SceneInfo info) => SceneInfoDict[ServiceSceneTypeToSceneType(serverType)] = info;

    public long GetSceneCreateTime(SceneType type) => SceneInfoDict.GetValueOrDefault(type)?.CreateTimestamp ?? 0;

    public long GetServiceSceneID(SceneType type) => SceneInfoDict.GetValueOrDefault(type)?.SceneUid ?? 0;

    public static SceneType SceneNameToType(string? name) => TypeOf(row => row.Name == name);

    public static SceneType SceneServerNameToType(string? name) => TypeOf(row => row.ServerType == name);

    public static SceneType ServiceSceneTypeToSceneType(string? name) => TypeOf(row => row.ServerType == name);

    public static string? SceneTypeToName(SceneType type) => Find(row => row.ID == (int)type)?.Name;

    public static string? SceneTypeToUName(SceneType type) => Find(row => row.ID == (int)type)?.UName;

    public static string? SceneNameToUName(string? name) => Find(row => row.Name == name)?.UName;

    public static string? SceneTypeToServiceSceneType(SceneType type) => Find(row => row.ID == (int)type)?.ServerType;

    public static string? ServiceSceneTypeToName(string? name) => Find(row => row.ServerType == name)?.Name;

    public static string? ServiceSceneTypeToUName(string? name) => Find(row => row.ServerType == name)?.UName;

    protected override void OnStart() => World.Scenes.PathOf = name =>
        Find(row => row.Name == name) is { ScenePath.Length: > 0 } scene ? $"{scene.ScenePath}/{name}" : $"Assets/Scenes/{name}";

    private static TableSceneInfo? Find(Predicate<TableSceneInfo> condition) => TableManager.Instance.GetSceneInfo(condition);

    private static SceneType TypeOf(Predicate<TableSceneInfo> condition) => (SceneType)(Find(condition)?.ID ?? (int)SceneType.None);

    private void EndSceneController()
    {
        if (sceneController is null) return;
        sceneController.Clear();
        EventDispatcher.Forget(sceneController);
        sceneController = null;
    }

    private IEnumerator OnChangeNextScene(
        string? next, Func<int, int>? progress, Action? finished, Func<int, int>? postProgress, Action? postFinished, Action? onUnload)
    {
        // Two changes at once go one after the other.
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
            SoundManager.Instance.StopAllEffects();
            onUnload?.Invoke();
            if (ResourceManager.Instance.UseBundleLoad()) ResourceManager.Instance.CheckSceneBundleLoadState(next);
            sceneInfo = "loading:" + next;
            _async = World.Scenes.LoadLater(next, allowed: progress is null);
        }
        for (var done = progress?.Invoke(0) ?? 100; done < 100; done = progress!(done)) yield return null;
        if (_async is { } load)
        {
            load.IsAllowed = true;
            yield return load;
            _async = null;
        }
        World.Assets.Forget();
        InitSceneController(next);
        sceneInfo = "loaded:" + next;
        finished?.Invoke();
        for (var done = postProgress?.Invoke(0) ?? 100; done < 100; done = postProgress!(done)) yield return null;
        UIManager.Instance.HideChangeSceneLoading();
        yield return null;
        postFinished?.Invoke();
        sceneInfo = next ?? "";
    }

    private sealed class TraceMark;
}
