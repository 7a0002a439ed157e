namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_Notice)]
    private void OnClickParkNotice(SceneObject board) =>
        DoNear(board, TapRange, () => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnClickNotice(board));
}
