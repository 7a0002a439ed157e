/*
 * Passes taps on a checkpoint's gift tip or the finish bell to the component on the tapped object,
 * and ignores them when the player isn't near or the current scene isn't the parkour race.
 */
namespace Client;

/// <summary>Handles clicks on objects of the parkour course.</summary>
public sealed partial class GameManager
{
    [Tap(Global.TAG_PKORebornGift)]
    private void OnClickPKORebornGift(SceneObject thing)
    {
        if (IsNear(thing) && IsInRace) thing.Get<RebornController>()?.OnClickRebornGift();
    }

    [Tap(Global.TAG_EndChunkBell)]
    private void OnClickEndChunkBell(SceneObject thing)
    {
        if (IsNear(thing) && IsInRace) thing.Get<ChunkProp_Bell>()?.OnClick();
    }

    private static bool IsInRace => SceneMan.Instance.GetCurrentSceneController() is SceneParkourController;
}
