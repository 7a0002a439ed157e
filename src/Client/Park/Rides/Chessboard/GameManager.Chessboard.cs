/*
 * Handles taps on the park's chessboards. A tap on a seat asks for that seat, and a tap on the
 * board itself leads to a free seat or to the view from above. In both cases the player walks to
 * the collider first, if there is one.
 */
namespace Client;

public sealed partial class GameManager
{
    [Tap(Global.TAG_GobangSlot)]
    private void OnClickParkGobangSlot(SceneObject slot)
    {
        if (SceneMan.Instance.GetCurrentSceneController() is not SceneParkController park || slot.GetAbove<Gobang>() is not { } board)
            return;
        if (slot.Get<Collider>() is { } collider) selfPlayer?.GoToTarget(collider, () => park.TryPlayGobang(board, slot));
        else park.TryPlayGobang(board, slot);
    }

    [Tap(Global.TAG_GobangBoard)]
    private void OnClickParkGobangBoard(SceneObject thing)
    {
        if (SceneMan.Instance.GetCurrentSceneController() is not SceneParkController park || thing.GetAbove<Gobang>() is not { } board
            || selfPlayer is not { IsInBoardView: false } self) return;
        // SitDownOrWatch reads the seats on arrival, not at the tap, because they may be taken
        // during the walk.
        if (park.IsPlayingGobang || thing.Get<Collider>() is not { } collider) self.EnterBoardView(board);
        else self.GoToTarget(collider, () => SitDownOrWatch(park, board, self));
    }

    private static void SitDownOrWatch(SceneParkController park, Gobang board, SelfPlayer self)
    {
        var (isWhiteFree, isBlackFree) = (board.WhitePlayer is null, board.BlackPlayer is null);
        if (!isWhiteFree && !isBlackFree)
        {
            self.EnterBoardView(board);
            return;
        }
        // If just one seat is free, isWhiteFree already names it. If both are, the nearer one
        // wins: squared distances of 1 to white and 4 to black choose white, and a tie chooses
        // black.
        if (isWhiteFree && isBlackFree) isWhiteFree = DistanceTo(board.WhiteSlot) < DistanceTo(board.BlackSlot);
        park.TryPlayGobang(board, isWhiteFree ? board.WhiteSlot : board.BlackSlot);

        float DistanceTo(SceneObject slot) => Vector3.DistanceSquared(self.Transform.Position, slot.Transform.Position);
    }
}
