namespace Client;

/// <summary>What one kind of scene does while it is the current one.</summary>
public abstract class SceneController(SceneType sceneType)
{
    protected readonly Dictionary<int, DefProto.SceneObject> sceneObjects = [];
    private long sceneCreateTime;

    public SceneType sceneType { get; } = sceneType;

    /// <summary>When the server began the scene; 0 until that is known.</summary>
    public long SceneCreateTime =>
        sceneCreateTime != 0 ? sceneCreateTime : sceneCreateTime = SceneMan.Instance.GetSceneCreateTime(sceneType);

    /// <summary>The player is still in the scene.</summary>
    protected bool IsCurrent => !SceneMan.CheckNull() && SceneMan.Instance.GetCurrentSceneController() == this;

    public virtual void Clear() { }

    public virtual void InitSceneObjects(IList<DefProto.SceneObject> objects) { }

    /// <summary>Does something after so many milliseconds, unless the player has left the scene by then.</summary>
    internal void After(int milliseconds, Action action) => TimerScheduler.Instance.DelayCall(milliseconds, () =>
    {
        if (IsCurrent) action();
    });

    /// <summary>Lets friends call players away from the scene, once they are in it.</summary>
    protected void AllowInvitations() => EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);

    private void OnEnterScene(SceneType last) => GameManager.Instance.StopSceneInvitee = false;
}
