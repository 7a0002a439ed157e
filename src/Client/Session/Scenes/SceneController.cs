namespace Client;

/// <summary>Controls a type of scene while the player is in it.</summary>
public abstract class SceneController(SceneType sceneType)
{
    protected readonly Dictionary<int, DefProto.SceneObject> sceneObjects = [];
    private long sceneCreateTime;

    public SceneType sceneType { get; } = sceneType;

    /// <summary>When the server created the scene, or 0 if this isn't known yet.</summary>
    public long SceneCreateTime =>
        sceneCreateTime != 0 ? sceneCreateTime : sceneCreateTime = SceneMan.Instance.GetSceneCreateTime(sceneType);

    /// <summary>Whether the player is still in this scene.</summary>
    protected bool IsCurrent => !SceneMan.CheckNull() && SceneMan.Instance.GetCurrentSceneController() == this;

    public virtual void Clear() { }

    public virtual void InitSceneObjects(IList<DefProto.SceneObject> objects) { }

    /// <summary>Runs an action after a delay, unless the player has left the scene.</summary>
    internal void RunAfter(int milliseconds, Action action) => TimerScheduler.Instance.DelayCall(milliseconds, () =>
    {
        if (IsCurrent) action();
    });

    /// <summary>Lets friends invite the player to other scenes after this scene has loaded.</summary>
    protected void AllowInvitationsAfterLoading() => EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);

    private void OnEnterScene(SceneType previousScene) => GameManager.Instance.StopSceneInvitee = false;
}
