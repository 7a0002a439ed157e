namespace Client;

/// <summary>What one kind of scene does while it is the current one.</summary>
public abstract class SceneController(SceneType sceneType)
{
    protected readonly Dictionary<int, DefProto.SceneObject> sceneObjects = [];
    private long sceneCreateTime;

    public SceneType sceneType { get; } = sceneType;

    /// <summary>When the server began the scene; 0 until that is known.</summary>
    public long SceneCreateTime => sceneCreateTime != 0 ? sceneCreateTime : sceneCreateTime = SceneMan.Instance.GetSceneCreateTime(sceneType);

    public virtual void Clear() { }

    public virtual void InitSceneObjects(IList<DefProto.SceneObject> objects) { }
}
