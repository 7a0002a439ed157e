/*
 * Turns the drag of one pointer into moves of a gobang piece, and handles resets, gifts and
 * leaving the board. OnFrame drives it: a new touch picks up a piece or takes one from a heap,
 * later phases move the hand, and the end of the touch puts the piece down or deletes it. The
 * field isTouching marks a drag in progress, and takenFrom remembers the cell to go back to if the
 * view closes midway. Changes to the board go out as GameService requests.
 */
namespace Client;

/// <summary>The controls for a chessboard that is seen from above. Players drag the pieces with the mouse or a finger.</summary>
public sealed class UIGobangOpView : UITopWindow
{
    private const string GuideGobangOpKey = "HasGuideGobangOp";
    private const float syncInterval = 0.1f;
    private const float HeldDistance = 2.6f;
    private const float Reach = 100;

    public SceneObject ResetBtnGO;
    public SceneObject GuideOpGo;
    public SceneObject GiftBtnGo_Failure;
    public SceneObject GiftBtnGo_Success;

    /// <summary>The distance on the screen between the pointer and the held piece, so that a finger doesn't cover the piece.</summary>
    public Vector2 touchOffset = new(-100, 100);

    /// <summary>
    /// True from a successful pick-up until the piece is put down or returned. A touch that hits no
    /// piece or heap leaves it false, so the later phases of that touch are ignored.
    /// </summary>
    private bool isTouching;

    /// <summary>Where the held piece was on the board, or null if it is a new one.</summary>
    private (int X, int Y)? takenFrom;
    private float syncDelta;

    private static SceneParkController? Park => SceneMan.Instance.GetCurrentSceneController<SceneParkController>();

    private static bool IsPlaying => Park is { IsPlayingGobang: true };

    private static bool HasGuideGobangOp
    {
        get => ClientSettings.Preferences.Get(GuideGobangOpKey, 0) == 1;
        set => ClientSettings.Preferences.Set(GuideGobangOpKey, value ? 1 : 0);
    }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ResetBtnGO.IsActive = IsPlaying;
        GuideOpGo.IsActive = IsPlaying && !HasGuideGobangOp;
        GiftBtnGo_Failure.IsActive = GiftBtnGo_Success.IsActive = false;
    }

    public override void Close()
    {
        if (Object.IsDying) return;
        // This has to come before Release, because a drag that is cut short by closing gets no
        // Ended phase here to finish it.
        if (Park is { IsPlayingGobang: true, SelfPlayGobang: { } board }) ReturnHeldPiece(board);
        OnClosed();
        Release();
    }

    /// <summary>Leaves the view of the chessboard. The player stays in their seat.</summary>
    public void Back()
    {
        GameManager.Instance.selfPlayer?.ExitBoardView();
        Close();
    }

    public void ResetGobang()
    {
        if (Park is { IsPlayingGobang: true, SelfPlayGobang: { } board }) GameService.Instance.GobangReset(board.ID);
    }

    public void OnFailureGift() => SendGift(GiftManager.GiftGobangAdmireId, "park_TChessboardGift_Failure");

    public void OnSuccessGift() => SendGift(GiftManager.GiftGobangSuccessId, "park_TChessboardGift_Success");

    public void SendGift(int giftId, string uiName)
    {
        if (Park is not { IsPlayingGobang: true, SelfPlayGobang: { } board }) return;
        // Both seats must be taken, since the gift needs a recipient. The buttons are hidden in
        // that case too, but a player can leave between the last frame and the click.
        if (board.WhitePlayer is not { } white || board.BlackPlayer is not { } black)
        {
            Util.ShowFlyText("对方玩家已离开座位");
            return;
        }
        var opponent = (white.isSelf ? black : white).playerData;
        UIManager.Instance.OpenPopWindow(UIDef.UITrainGift, args: new SendCarriageGiftController.Arg
        {
            giftId = giftId,
            uiName = uiName,
            targetPlayerId = opponent.uid,
            targetPlayerName = opponent.nick_name,
            targetAvatar = opponent.avatar,
        });
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (Park is not { IsPlayingGobang: true, SelfPlayGobang: { } board } || World.Visuals.MainCamera is not { } camera) return;
        // Checked again in each frame, because players can sit down or leave while the view is
        // open.
        GiftBtnGo_Failure.IsActive = GiftBtnGo_Success.IsActive = board is { WhitePlayer: not null, BlackPlayer: not null };
        foreach (var touch in World.Input.Touches)
        {
            // A second finger has another Id, so it can neither move nor drop the held piece.
            if (touch.Id != 0) continue;
            if (touch.Phase == TouchPhase.Began)
            {
                // This runs before the UI test, so a touch on a button also dismisses the guide
                // for good.
                CheckGuide();
                if (touch.BeganOverUi) continue;
                // Don't let the same touch also move the player if the view closes before the finger is lifted.
                World.Input.MarkHandled(touch);
                PickUpPiece(board, camera, touch.Position);
            }
            else if (!isTouching)
            {
                return;
            }
            else if (touch.Phase == TouchPhase.Ended)
            {
                // The same offset as in Drag, so that the piece lands where it is seen and not
                // under the finger. By default, a pointer at (500, 300) aims at (400, 400).
                PutDownPiece(board, camera, touch.Position + touchOffset);
            }
            else
            {
                Drag(board, camera.ToWorld(touch.Position + touchOffset, HeldDistance));
            }
        }
    }

    private void CheckGuide()
    {
        if (!GuideOpGo.IsActive) return;
        GuideOpGo.IsActive = false;
        HasGuideGobangOp = true;
    }

    private void PickUpPiece(Gobang board, Camera camera, Vector2 screenPoint)
    {
        var (origin, direction) = camera.GetRayThrough(screenPoint);
        if (!World.Physics.Raycast(origin, direction, out var hit, Reach, LayerMask.FromNames("Chessman"))) return;
        var chessman = hit.Object.GetAbove<Chessman>();
        // Null for a heap, which has no Chessman above the hit object. ReturnHeldPiece then
        // deletes the piece, as it has no cell to go back to.
        takenFrom = chessman is null ? null : board.WorldPositionToBoardCoord(chessman.Transform.Position);
        if (chessman is not null)
            GameService.Instance.GobangPickupChessman(board.ID, chessman.ID, chessman.IsWhiteSide, chessman.Transform.Position);
        else GameService.Instance.GobangNewChessman(board.ID, hit.Object.Name == "WhiteChessHeap", hit.Point);
        ParkDataManager.Instance.TryTrackChessMove();
        (isTouching, syncDelta) = (true, syncInterval);
    }

    /// <summary>Puts the held piece back where it was. New pieces are removed.</summary>
    private void ReturnHeldPiece(Gobang board)
    {
        // A drop doesn't clear takenFrom, so isTouching must be tested as well. Otherwise, an old
        // cell could be used.
        if (isTouching && takenFrom is var (x, y)) GameService.Instance.GobangPutdownChessman(board.ID, x, y);
        else GameService.Instance.GobangDeleteHandleChessman(board.ID);
        isTouching = false;
    }

    private void Drag(Gobang board, Vector3 handPosition)
    {
        // The player's own hand follows in each frame. The limit below applies just to the
        // messages.
        board.MoveOwnHand(handPosition);
        syncDelta += World.Time.Delta;
        if (syncDelta < syncInterval) return;
        // PickUpPiece starts the counter at 0.1, so a first frame of 0.02 makes 0.12: a position
        // is sent at once and 0.02 is carried over. Keeping the remainder holds the average rate
        // steady at uneven frame times.
        syncDelta -= syncInterval;
        GameService.Instance.GobangMoveChessman(board.ID, handPosition);
    }

    private void PutDownPiece(Gobang board, Camera camera, Vector2 screenPoint)
    {
        isTouching = false;
        var (origin, direction) = camera.GetRayThrough(screenPoint);
        // If the ray misses the board or the cell is invalid, the piece is deleted, even if it
        // stood on the board before the drag.
        if (World.Physics.Raycast(origin, direction, out var hit, Reach, LayerMask.FromNames("Chessboard"))
            && board.WorldPositionToBoardCoord(hit.Point) is var (x, y) && Gobang.IsValidCoord(x, y))
            GameService.Instance.GobangPutdownChessman(board.ID, x, y);
        else GameService.Instance.GobangDeleteHandleChessman(board.ID);
    }

    private void OnExitScene(SceneType next)
    {
        GameManager.Instance.selfPlayer?.ExitBoardView();
        Close();
    }
}
