namespace Client;

/// <summary>The games that stand in the park.</summary>
public sealed partial class GameManager
{
    [Tap(Global.TAG_Fishing)]
    private void OnClickParkFishing(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is not { } park || selfPlayer is not { } self || thing.GetAbove<ParkFishing>() is not { } spot) return;
        self.GoToTarget(spot.FishingContainer, () => park.QueryPlayFishing(self, spot));
    }

    [Tap(Global.TAG_BasketballMachine)]
    private void OnClickParkBasketballMachine(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && IsNear(thing)) thing.GetAbove<BasketballMachine>()?.OnClick();
    }
}
