namespace Client;

/// <summary>A way to another scene, from leaving the old one until the player stands in the new one.</summary>
/// <param name="from">Where the player stood when they set out; a way that takes the place of another begins where that began.</param>
/// <param name="arrived">Runs when the player stands there, or wherever a later way has led them instead.</param>
internal sealed class SceneChange(SceneType to, long sceneUid, SceneType from, Action? arrived)
{
    public SceneType To => to;

    public long SceneUid => sceneUid;

    public SceneType From => from;

    public Action? Arrived { get; set; } = arrived;
}
