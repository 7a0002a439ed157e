using DefProto;

namespace Client;

public sealed partial class SceneParkController
{
    public SceneObject? ChessmanRootGO => field ??= World.Current.Find("world/env/RomanticPark/Facilities/ChessmanRoot");

    /// <summary>The chessboard that the player sits at, or none.</summary>
    public Gobang? SelfPlayGobang { get; set; }

    public bool IsWaitingGobangQuitResponse { get; set; }

    public bool IsPlayingGobang => ParkDataManager.Instance.CurrentFacilityState == FacilityType.Tchessboard;

    public void TryPlayGobang(Gobang gobang, SceneObject slotGo)
    {
        var isWhite = gobang.IsWhiteSide(slotGo);
        if ((isWhite ? gobang.WhitePlayer : gobang.BlackPlayer) is not null)
        {
            TellTaken();
            return;
        }
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tchessboard, gobang.ID, default, 0, isWhite ? Gobang.WhiteSlotID : Gobang.BlackSlotID,
            err: (code, _) =>
            {
                if (code == AllTaken) TellTaken();
            });

        static void TellTaken() => Util.ShowFlyText("该设施已有玩家游玩", 2);
    }

    public void QuitPlayGobang()
    {
        if (SelfPlayGobang is not { } board || IsWaitingGobangQuitResponse) return;
        IsWaitingGobangQuitResponse = true;
        GameService.Instance.OnSendCSFacilityExit(FacilityType.Tchessboard, board.ID, err: (_, _) => IsWaitingGobangQuitResponse = false);
    }

    /// <summary>Shows a gift from one chess player to the other at their board.</summary>
    public void OnRecvGobangGift(GiftManager.GiftInfo info, Event happening)
    {
        var board = GameManager.Instance.GetPlayer(happening.FromUid)?.PlayingGobang
            ?? GameManager.Instance.GetPlayer(happening.TargetUid)?.PlayingGobang;
        if (board is null || ResourceManager.Instance.LoadSceneObject(info.giftLocalConfig.PreafabPath ?? "") is not { } effect) return;
        if (GameManager.Instance.selfPlayer is { IsInBoardView: true } player && player.PlayingGobang == board)
        {
            if (player.GobangOpView.IsAlive()) player.GobangOpView.Close();
            CameraController.Instance?.SetGobangGiftView(player.Transform.Forward);
            player.ExitBoardView();
            player.NeedBackBoardView = true;
        }
        // Who thanks for a game while the other praises it is seen beside them.
        var isSecond = board.HasGifts;
        effect.SetParent(board.GiftEffectHook);
        if (isSecond) effect.Transform.LocalPosition += new Vector3(0, 0, -0.75f);
        board.After(info.giftLocalConfig.RunTime, () =>
        {
            Util.DestroySceneObject(effect);
            // The last gift gives the board back.
            if (board.HasGifts
                || GameManager.Instance.selfPlayer is not { NeedBackBoardView: true, IsInBoardView: false } self
                || self.PlayingGobang != board)
                return;
            // Whoever leaves the board then looks ahead, not down at a gift that has gone.
            CameraController.Instance?.TurnSlowly(self.Transform.Forward, pitch: 10);
            self.EnterBoardView(board);
        });
    }
}
