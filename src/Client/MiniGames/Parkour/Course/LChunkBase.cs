namespace Client;

/// <summary>Base class for the sections of a parkour course. The start of each section is placed at the end of the one before.</summary>
public abstract class LChunkBase : Component
{
    public SceneObject headObj;
    public SceneObject tailObj;
    public RebornController[] rebornControllers = [];
    public int level;

    private readonly Dictionary<ChunkObject, RebornController> rebornControllerMap = [];

    public event Action<LChunkBase>? OnStartAction;

    public int ChunkId { get; private set; }

    /// <summary>The track to which this section belongs: 1 or 2.</summary>
    public int TrackId { get; private set; }

    public ChunkController? chunkController =>
        field ??= SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()?.chunkController;

    public void UpdateChunkId(int chunkId, int trackId) => (ChunkId, TrackId) = (chunkId, trackId);

    public virtual void OnPlayerDie(Player player, ChunkObject deadlyPiece, string reason) =>
        chunkController?.OnPlayerDieByChunk(player, deadlyPiece, this, reason);

    protected override void OnStart()
    {
        foreach (var reborn in rebornControllers)
        {
            rebornControllerMap[reborn.chunkObject] = reborn;
            reborn.chunkObject.playerTriggerEnterAction += OnPlayerEnterReborn;
        }
        OnStartAction?.Invoke(this);
    }

    private void OnPlayerEnterReborn(Player player, ChunkObject checkpointPiece)
    {
        if (rebornControllerMap.TryGetValue(checkpointPiece, out var reborn)) chunkController?.OnPlayerEnterReborn(player, reborn, this);
    }
}
