namespace Client;

/// <summary>A change to another scene, from leaving the old one until the player appears in the new one.</summary>
/// <param name="from">The last scene that the player was in, even if this change replaces an earlier one.</param>
/// <param name="onArrived">Runs when the player has arrived. If another change replaces this one, it runs at the end of that
/// change.</param>
internal sealed class SceneChange(SceneType to, long sceneUid, SceneType from, Action? onArrived)
{
    public SceneType To => to;

    public long SceneUid => sceneUid;

    public SceneType From => from;

    public Action? OnArrived { get; set; } = onArrived;
}
