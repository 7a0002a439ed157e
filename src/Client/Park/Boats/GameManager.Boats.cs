namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_Boat)]
    private void OnClickBoat(SceneObject thing)
    {
        // Who is at sea aims at other boats.
        if (thing.Get<Boat>() is { } boat
            && SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController is { SelfBoat: null } sea)
            sea.QueryPlayDoubleBoat(boat);
    }
}
