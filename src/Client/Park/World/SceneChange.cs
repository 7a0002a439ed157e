namespace Client;

/// <summary>A change to another scene. It begins when the player leaves the old scene, and ends when they appear in the new one.</summary>
/// <param name="from">The scene that the player has left. If this change replaces another one, it is the scene where that one
/// began.</param>
/// <param name="onArrived">Runs when the player has arrived, even if a later change has taken them to a different scene.</param>
internal sealed class SceneChange(SceneType to, long sceneUid, SceneType from, Action? onArrived)
{
    public SceneType To => to;

    public long SceneUid => sceneUid;

    public SceneType From => from;

    public Action? OnArrived { get; set; } = onArrived;
}
