/*
 * Switches the local player into and out of the view from above a chessboard. EnterBoardView takes
 * over the controls and the camera and opens the window; ExitBoardView gives the controls and
 * camera back, but leaves closing the window to its callers. For spectators, the two also record
 * how long they watched and how many pieces were picked up meanwhile.
 */
namespace Client;

/// <summary>The view of a chessboard from above, for its players and for spectators.</summary>
public sealed partial class SelfPlayer
{
    /// <summary>
    /// Snapshot from the start of watching, from which EndWatchingBoard computes the differences.
    /// </summary>
    private double StartObTime;
    private int StartObWhiteMoveCount;
    private int StartObBlackMoveCount;

    [NotASetting]
    public bool IsInBoardView { get; private set; }

    [NotASetting]
    public Gobang? WatchingGobang { get; private set; }

    [NotASetting]
    public UIGobangOpView? GobangOpView { get; private set; }

    /// <summary>Whether to return to the view of the chessboard when a gift has disappeared.</summary>
    [NotASetting]
    public bool NeedBackBoardView { get; set; }

    private static SceneParkController? Park => SceneMan.Instance.GetCurrentSceneController<SceneParkController>();

    public void EnterBoardView(Gobang gobang)
    {
        // Cleared even if the method returns early, so any call ends the wait for a gift to
        // disappear.
        NeedBackBoardView = false;
        if (Park is not { } park || IsInBoardView) return;
        if (!park.IsPlayingGobang)
        {
            StartWatchingBoard(gobang);
        }
        else if (gobang != park.SelfPlayGobang)
        {
            // A seated player may open only their own board. Return before any state has changed.
            Util.ShowFlyText("请点击自己的棋盘");
            return;
        }
        (IsInBoardView, WatchingGobang) = (true, gobang);
        // Ended by EndTask in ExitBoardView. The checks of IsInBoardView in both methods keep the
        // two calls paired.
        GameManager.Instance.BeginTask(this, ScreenControls.All | ScreenControls.Card);
        gobang.SetCameraViewRot(this, !park.IsPlayingGobang);
        CameraController.Instance?.WatchGobangBoard(gobang.CameraHook.Transform);
        UIManager.Instance.OpenLevelWindow(UIDef.UIGobangView, window => GobangOpView = window as UIGobangOpView);
    }

    public void ExitBoardView()
    {
        if (Park is not { } park || !IsInBoardView) return;
        // Must come before WatchingGobang is cleared below, because the statistics are read from
        // that board.
        if (!park.IsPlayingGobang) EndWatchingBoard();
        GameManager.Instance.EndTask(this);
        CameraController.Instance?.EndWatchGobangBoard();
        (IsInBoardView, WatchingGobang, GobangOpView) = (false, null, null);
    }

    private void StartWatchingBoard(Gobang gobang)
    {
        Face(gobang.Transform.Position);
        (StartObBlackMoveCount, StartObWhiteMoveCount, StartObTime) =
            (gobang.BlackChessmanMoveCount, gobang.WhiteChessmanMoveCount, World.Time.UnscaledNow);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("track_name", "chess_view"));
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.Tchessboard, DefProto.ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    private void EndWatchingBoard()
    {
        // Forget places that the spectator clicked while watching. Otherwise, they would now walk there.
        ClearTarget();
        // The board's counters keep running, so only the difference counts: 12 at the start and 15
        // now gives 3.
        var (black, white) = WatchingGobang is { } board
            ? (board.BlackChessmanMoveCount - StartObBlackMoveCount, board.WhiteChessmanMoveCount - StartObWhiteMoveCount) : (0, 0);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_CHESS_VIEW, ("duration", World.Time.UnscaledNow - StartObTime), ("move_count1", black),
            ("move_count2", white));
    }
}
