namespace Client;

/// <summary>Where a track begins, behind a barrier.</summary>
public sealed class StartChunk : LChunkBase
{
    public SceneObject centerPos;
    public SceneObject? StartCollider;

    public void SetStartColliderActive(bool active) => StartCollider?.IsActive = active;
}
