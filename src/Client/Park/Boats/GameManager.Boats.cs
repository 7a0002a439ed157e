namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_Boat)]
    private void OnClickBoat(SceneObject thing)
    {
        if (selfPlayer is { } self && thing.Get<Boat>() is { } boat)
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController.QueryPlayDoubleBoat(self, boat);
    }
}
