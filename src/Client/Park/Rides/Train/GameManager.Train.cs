/*
 * Walks the player within tap range of the carriage photo board, then opens its photo window.
 */
namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_CarriagePhoto)]
    private void OnClickCarriagePhoto(SceneObject board) =>
        WalkToAndRun(board, TapRange, () =>
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.trainController.OnClickCarriagePhoto(board));
}
