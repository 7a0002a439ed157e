/*
 * Walks to a tapped notice board, then lets the park scene, if current, handle the click.
 */
namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_Notice)]
    private void OnClickParkNotice(SceneObject board) =>
        WalkToAndRun(board, TapRange, () => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnClickNotice(board));
}
