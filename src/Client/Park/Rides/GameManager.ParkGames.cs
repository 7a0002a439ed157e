/*
 * Each handler first checks that the park is the current scene and that the clicked object leads
 * to the expected component, and otherwise ignores the click. The rest is handed on as a callback,
 * which runs after the player has walked there or changed seats.
 */
namespace Client;

/// <summary>Handles clicks on the games and treasure boxes in the park.</summary>
public sealed partial class GameManager
{
    private const float BoxRange = 3;

    [Tap(Global.TAG_Fishing)]
    private void OnClickParkFishing(SceneObject thing)
    {
        // The patterns also capture the controller, the player and the spot, so that the callback
        // below uses the ones that were checked here.
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is not { } park
            || selfPlayer is not { } self
            || thing.GetAbove<ParkFishing>() is not { } spot)
            return;
        spot.LeadToRod(self, () => park.QueryPlayFishing(self, spot));
    }

    [Tap(Global.TAG_BasketballMachine)]
    private void OnClickParkBasketballMachine(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && thing.GetAbove<BasketballMachine>() is { } machine)
            WalkToAndRun(thing, TapRange, machine.OnClick);
    }

    [Tap(Global.TAG_PopUpBucket)]
    private void OnClickPopUpBucket(SceneObject thing)
    {
        // The event is sent from the callback of ChangeSeat and carries the building ID, by which
        // listeners can tell the buckets apart.
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && thing.GetAbove<PopUpBucketItem>() is { } bucket)
            ParkDataManager.Instance.ChangeSeat(
                bucket.m_BuildingId, () => EventDispatcher.Instance.DispatchEvent(EventType.ParkPopUpBucketItemClick, bucket.m_BuildingId));
    }

    [Tap(Global.TAG_Air_Jewel_Box)]
    private void OnClickJewelBox(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && thing.Get<JewelBox>() is { } box)
            WalkToAndRun(thing, BoxRange, box.OnClick);
    }
}
