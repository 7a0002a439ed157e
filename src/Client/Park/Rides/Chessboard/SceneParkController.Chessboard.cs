using DefProto;

namespace Client;

public sealed partial class SceneParkController
{
    public SceneObject? ChessmanRootGO => field ??= World.Current.Find("world/env/RomanticPark/Facilities/ChessmanRoot");

    /// <summary>The chessboard at which the local player is sitting, or null.</summary>
    public Gobang? SelfPlayGobang { get; set; }

    public bool IsWaitingGobangQuitResponse { get; set; }

    public bool IsPlayingGobang => ParkDataManager.Instance.CurrentFacilityState == FacilityType.Tchessboard;

    public void TryPlayGobang(Gobang gobang, SceneObject slotGo)
    {
        var isWhite = gobang.IsWhiteSide(slotGo);
        if ((isWhite ? gobang.WhitePlayer : gobang.BlackPlayer) is not null)
        {
            ShowSeatTaken();
            return;
        }
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tchessboard, gobang.ID, default, 0, isWhite ? Gobang.WhiteSlotID : Gobang.BlackSlotID,
            err: (code, _) =>
            {
                if (code == AllSeatsTakenCode) ShowSeatTaken();
            });

        static void ShowSeatTaken() => Util.ShowFlyText("该设施已有玩家游玩", 2);
    }

    public void QuitPlayGobang()
    {
        if (SelfPlayGobang is not { } board || IsWaitingGobangQuitResponse) return;
        IsWaitingGobangQuitResponse = true;
        GameService.Instance.OnSendCSFacilityExit(FacilityType.Tchessboard, board.ID, err: (_, _) => IsWaitingGobangQuitResponse = false);
    }

    /// <summary>Shows a gift that one player at a chessboard gives to the other.</summary>
    public void OnRecvGobangGift(GiftManager.GiftInfo info, Event sceneEvent)
    {
        var board = GameManager.Instance.GetPlayer(sceneEvent.FromUid)?.PlayingGobang
            ?? GameManager.Instance.GetPlayer(sceneEvent.TargetUid)?.PlayingGobang;
        if (board is null || ResourceManager.Instance.LoadSceneObject(info.giftLocalConfig.PreafabPath ?? "") is not { } effect) return;
        if (GameManager.Instance.selfPlayer is { IsInBoardView: true } player && player.PlayingGobang == board)
        {
            if (player.GobangOpView.IsAlive()) player.GobangOpView.Close();
            CameraController.Instance?.SetGobangGiftView(player.Transform.Forward);
            player.ExitBoardView();
            player.NeedBackBoardView = true;
        }
        // If both players give a gift at the same time, show the second one beside the first.
        var isSecond = board.HasGifts;
        effect.SetParent(board.GiftEffectHook);
        if (isSecond) effect.Transform.LocalPosition += new Vector3(0, 0, -0.75f);
        board.RunAfter(info.giftLocalConfig.RunTime, () =>
        {
            Util.DestroySceneObject(effect);
            // Return to the view of the board only after the last gift has disappeared.
            if (board.HasGifts
                || GameManager.Instance.selfPlayer is not { NeedBackBoardView: true, IsInBoardView: false } self
                || self.PlayingGobang != board)
                return;
            // Turn the camera forward first, because it returns to this direction when the player leaves the board.
            CameraController.Instance?.TurnSlowly(self.Transform.Forward, pitch: 10);
            self.EnterBoardView(board);
        });
    }
}
