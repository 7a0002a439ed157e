namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_Boat)]
    private void OnClickBoat(SceneObject thing)
    {
        if (thing.Get<Boat>() is { } boat)
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController.QueryPlayDoubleBoat(boat);
    }
}
