namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_Boat)]
    private void OnClickBoat(SceneObject thing)
    {
        // Offer a boat trip only to players ashore. At sea, a click on a boat aims at it.
        if (thing.Get<Boat>() is { } boat
            && SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController is { SelfBoat: null } sea)
            sea.QueryPlayDoubleBoat(boat);
    }
}
