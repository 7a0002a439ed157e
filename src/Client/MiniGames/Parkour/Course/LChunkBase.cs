namespace Client;

/// <summary>One part of a parkour course. Courses are chains of them: each one's head meets the tail of the one before.</summary>
public abstract class LChunkBase : Component
{
    public SceneObject headObj;
    public SceneObject tailObj;
    public RebornController[] rebornControllers = [];
    public int level;

    private readonly Dictionary<ChunkObject, RebornController> rebornControllerMap = [];

    public event Action<LChunkBase>? OnStartAction;

    public int ChunkId { get; private set; }

    /// <summary>1 or 2.</summary>
    public int TrackId { get; private set; }

    public ChunkController? chunkController =>
        field ??= SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()?.chunkController;

    public void UpdateChunkId(int chunkId, int trackId) => (ChunkId, TrackId) = (chunkId, trackId);

    public virtual void OnPlayerDie(Player player, ChunkObject piece, string reason) =>
        chunkController?.OnPlayerDieByChunk(player, piece, this, reason);

    protected override void OnStart()
    {
        foreach (var reborn in rebornControllers)
        {
            rebornControllerMap[reborn.chunkObject] = reborn;
            reborn.chunkObject.playerTriggerEnterAction += OnPlayerEnterReborn;
        }
        OnStartAction?.Invoke(this);
    }

    private void OnPlayerEnterReborn(Player player, ChunkObject piece)
    {
        if (rebornControllerMap.TryGetValue(piece, out var reborn)) chunkController?.OnPlayerEnterReborn(player, reborn, this);
    }
}
