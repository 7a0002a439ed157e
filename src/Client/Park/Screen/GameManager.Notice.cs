namespace Client;

public sealed partial class GameManager
{
    /// <summary>Whoever sees the board from farther away walks up to it.</summary>
    [Tap(Global.TAG_Notice)]
    private void OnClickParkNotice(SceneObject board)
    {
        if (IsNear(board)) Read();
        else if (board.GetBelow<Collider>() is { } collider) selfPlayer?.GoToTarget(collider, Read);

        void Read() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnClickNotice(board);
    }
}
