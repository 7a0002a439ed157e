/*
 * Keeps the client's copy of a gobang round, and brings the board, the main UI and the result
 * window in line with it. Init finds the scene's objects and registers the handlers. An info push
 * replaces the whole state in GobangInfo, while a piece push changes that same object in place.
 * The phase drives the rest: Init prepares the board, and Settle shows the result, after which the
 * players can ask for another round. Turns and winners are taken from the server.
 */
using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;
using PlayerInfo = DefProto.Gobang.Types.Player;
using Result = DefProto.Gobang.Types.Player.Types.Result;

namespace Client;

/// <summary>Gobang, a mini-game for two players who try to get five pieces in a row.</summary>
[MiniGame(SubGameType.Gobang)]
public sealed partial class SubGameGobang : SubGameBase
{
    internal const string PieceSound = "Assets/Art_MiniGame/Content/Gobang/Sound/Gobang";

    private const string Scene = "Scene_SubGame_Gobang";
    private const string EndGiftWindow = UIDef.SubGameGobangEndGiftUI;
    private const int EndGiftDelay = 2000;

    private SubGameGobangManager? _SubGameGobangManager;
    private SubGameGobangMainUI? _SubGameGobangMainUI;
    private UIPopWindow? _UIPopWindow;
    private SCGobangAgainPush? _SCGobangAgainData;
    private bool _IsFirst = true;

    /// <summary>The game as last reported by the server, or null before the first report.</summary>
    public SCGobangInfoPush? GobangInfo { get; private set; }

    /// <summary>Whether the round's result window has already been opened, or will open in a moment.</summary>
    public bool ShowEndGift { get; set; }

    /// <summary>Whether the player has given a gift in this round.</summary>
    public bool IsSendGift { get; private set; }

    public long CurrentUid => GobangInfo?.CurrentTurnUid ?? 0;

    /// <summary>
    /// Comparing with true makes a missing GobangInfo count as spectating, so this also holds
    /// before the first info push.
    /// </summary>
    public bool IsSpectator => GobangInfo?.Players.ContainsKey(OwnUid) != true;

    public bool IsSelfTurn => GobangInfo is { } info && info.CurrentTurnUid == OwnUid;

    public override bool AwaitsPlayer => IsSelfTurn && GobangInfo is { Phase: Phase.Running };

    private static long OwnUid => DataManager.Instance.uid;

    protected override string ScreenPath => UIDef.SubGameGobangMainUI;

    public override void Init()
    {
        _SubGameGobangMainUI = Screen?.Get<SubGameGobangMainUI>();
        _SubGameGobangManager = World.Current.FindFirst<SubGameGobangManager>();
        var events = EventDispatcher.Instance;
        events.AddListener<SCGobangInfoPush>(EventType.SubGameGobangInfoPush, SCGobangInfoPush);
        events.AddListener<SCGobangPiecePush>(EventType.SubGameGobangPiecePush, SCGobangPiecePush);
        events.AddListener<SCGobangAgainPush>(EventType.SubGameGobangAgainPush, SCGobangAgainPush);
        events.AddListener(EventType.SubGameGobangExitPush, SubGameGobangExitPush);
    }

    public override void Update(float deltaTime)
    {
        // Whether the result window may be open depends on whether a gift is being shown. No
        // gobang push reports that, so it is checked on every update.
        if (GobangInfo is { } info) UpdateResultWindow(info);
    }

    public PlayerInfo? GetPlayerInfo(long playerUid) => GobangInfo?.Players.Values.FirstOrDefault(player => player.Uid == playerUid);

    /// <summary>Returns a text that tells a player how the round ended, or null during the round.</summary>
    internal static string? GetResultText(Result result) => result switch
    {
        Result.Rdraw => "平局",
        Result.Rwin => "你获得了胜利！",
        Result.Rlost => "你遗憾落败",
        _ => null,
    };

    public void ResetShowGift() => IsSendGift = true;

    private void SCGobangInfoPush(SCGobangInfoPush? push)
    {
        if (push is null) return;
        var last = GobangInfo;
        // Seat the cats first, because starting a round tilts the cat on the far side of the board.
        if (push.Phase == Phase.Init || last is null) SeatCats(push);
        if (push.Phase == Phase.Init) BeginRound(push, last);
        // This must be read before GobangInfo is replaced, because AwaitsPlayer looks at the
        // stored state.
        var hadTurn = AwaitsPlayer;
        GobangInfo = push;
        // If the turn has passed to the opponent without a new piece, the player's time has run
        // out. With 12 pieces before and after, the text appears; with 12 before and 13 after, the
        // player has moved and it doesn't.
        if (hadTurn && push.Phase == Phase.Running && !IsSelfTurn && push.Pieces.Count == last?.Pieces.Count)
            Util.ShowFlyText("时间到，轮到对方了", 3);
        // A round that already has pieces on the board isn't reported as a new start.
        if (push.Phase == Phase.Init && !IsSpectator && push.Pieces.Count == 0) FormTeamDataManager.Instance.TrackPointGameStart();
        // The server may send the result several times, but it must be handled only once.
        if (push.Phase == Phase.Settle && last?.Phase != Phase.Settle && !IsSpectator) Settle(push);
        // An info push carries the pieces of the whole board, so a piece whose own push was missed
        // is placed here too. The flag is true only for the latest piece.
        foreach (var (id, piece) in push.Pieces) _SubGameGobangManager?.SetPiecePosition(piece, id == push.LastPieceId);
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangInfoUpdate);
    }

    private void BeginRound(SCGobangInfoPush push, SCGobangInfoPush? previousPush)
    {
        // The board may still hold pieces from earlier pushes. It is reset here, before
        // SCGobangInfoPush places the new ones.
        if (previousPush is not null) _SubGameGobangManager?.ResetChessboard();
        IsSendGift = false;
        // If the old answers were kept, the player would still count as having agreed to another
        // round, and UpdateResultWindow wouldn't open the window after this one.
        _SCGobangAgainData = null;
        _UIPopWindow = null;
        // The first Init push takes this branch even if a push with another phase came before it.
        // Later ones reset the view only if they follow a settled round.
        if (_IsFirst)
        {
            _SubGameGobangManager?.OnEableAnimator(push.Pieces.Count == 0);
            _IsFirst = false;
        }
        else if (previousPush?.Phase == Phase.Settle)
        {
            _SubGameGobangManager?.Set2DView();
            _SubGameGobangMainUI?.SetChangeViewTxt("3D");
        }
    }

    /// <summary>Seats each player's cat on their side of the board. Spectators see the board from the second player's side.</summary>
    private void SeatCats(SCGobangInfoPush push)
    {
        // Without any players nearPlayer is null, and the comparison gives false.
        var nearPlayer = push.Players.GetValueOrDefault(OwnUid) ?? push.Players.Values.LastOrDefault();
        _SubGameGobangManager?.SetWhiteCatPos(nearPlayer?.Color == Color.Cblack);
    }

    private void Settle(SCGobangInfoPush push)
    {
        // Set at once, although the window opens only after the delay. Otherwise
        // UpdateResultWindow would open it on the next update.
        ShowEndGift = true;
        _SubGameGobangManager?.SetWinPieceEffect(push.WinPieceId);
        // A draw has no winner, so no cat laughs.
        if (push.Players.Values.FirstOrDefault(player => player.Result == Result.Rwin) is { } winner)
            _SubGameGobangManager?.MakeCatLaugh(winner.Color == Color.Cwhite);
        // The next round may begin during the delay, so the phase is checked again before the
        // window opens.
        After(EndGiftDelay, () =>
        {
            if (GobangInfo is not { Phase: Phase.Settle }) return;
            OpenResultWindow(push);
            _SubGameGobangManager?.SetGiftView();
        });
        if (push.Players.GetValueOrDefault(OwnUid) is not { } self) return;
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "gobang_end_gift"), ("param1", self.NormalGift?.Id ?? 0),
            ("param2", self.SpecialGift?.Id ?? 0), ("param3", FormTeamDataManager.Instance.GameUid));
        FormTeamDataManager.ResultEnum? result = self.Result switch
        {
            Result.Rwin => FormTeamDataManager.ResultEnum.Win,
            Result.Rlost => FormTeamDataManager.ResultEnum.Lost,
            Result.Rdraw => FormTeamDataManager.ResultEnum.Draw,
            _ => null,
        };
        // A result other than a win, a loss or a draw isn't reported.
        if (result is { } known) FormTeamDataManager.Instance.TrackPointGameResult(known, -1);
    }

    private void SCGobangPiecePush(SCGobangPiecePush? push)
    {
        // A piece that arrives before the first info push is dropped, as there is no state to add
        // it to. That info push brings the pieces placed so far.
        if (push?.Piece is not { } piece || GobangInfo is not { } info) return;
        info.TurnBeginTime = push.TurnBeginTime;
        info.CurrentTurnUid = push.CurrentTurnUid;
        info.TurnCountdown = push.TurnCountdown;
        // A piece that arrives twice is stored once. This keeps the count right for the check in
        // SCGobangInfoPush that detects a turn lost on time.
        info.Pieces.TryAdd(piece.Id, piece);
        _SubGameGobangManager?.SetPiecePosition(piece, true);
        SoundManager.Instance.PlayEffectMusic(PieceSound);
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangPieceUpdate);
    }

    private void SCGobangAgainPush(SCGobangAgainPush? push)
    {
        // Stored before the null check, so a null push clears the earlier answers.
        // CanAskForRematch, OpponentWantsRematch and UpdateResultWindow read this field.
        _SCGobangAgainData = push;
        if (push is null) return;
        // A cancelled rematch ends the game for both players and spectators. Otherwise the result
        // window closes once the server lists this player among those who agreed.
        if (push.Canceled) SubGameManager.Instance.ReturnToLobby();
        else if (push.SelectedUids.Contains(OwnUid) && IsEndGiftOpen) _UIPopWindow!.Close();
    }

    private void SubGameGobangExitPush()
    {
        // Players get a window first, while spectators leave without one, unless private messages
        // are open and ReturnToLobby has to wait.
        if (IsSpectator) SubGameManager.Instance.ReturnToLobby();
        else UIManager.Instance.OpenPopWindow(UIDef.SubGameGobangExit);
    }
}
