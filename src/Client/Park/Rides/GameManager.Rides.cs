/*
 * Turns clicks on chairs and the cannon into rides while the player is in the park.
 * ParkDataManager deals with the player's present seat first, and the new ride starts from the
 * callback it is given.
 */
namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_PARKCHAIR)]
    private void OnClickParkChair(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && thing.GetAbove<ParkChairControl>() is { } chair)
            ParkDataManager.Instance.ChangeSeat(chair.m_BuildingId, chair.OnClickChairTip);
    }

    [Tap(Global.TAG_ParkCannon)]
    private void OnClickParkCannon(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is { } park && thing.GetAbove<ParkCannon>() is { } cannon)
            ParkDataManager.Instance.StandUp(() => park.TryPlayCannon(cannon));
    }
}
