namespace Client;

/// <summary>The start of a parkour track, with a barrier that opens when the race begins.</summary>
public sealed class StartChunk : LChunkBase
{
    public SceneObject centerPos;
    public SceneObject? StartCollider;

    public void SetStartColliderActive(bool active) => StartCollider?.IsActive = active;
}
