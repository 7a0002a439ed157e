/*
 * Redraws itself from the current game's GobangInfo whenever an info or piece event arrives, and
 * once in OnStart. State that can change without such an event, such as the rematch button, is
 * read in OnFrame instead. The message about the opponent's turn also depends on the board: it is
 * held back during the camera's opening animation and shown when the board reports the end.
 * Spectators see both players, but no start, loading or turn messages.
 */
using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;

namespace Client;

/// <summary>The on-screen display of a gobang game: both players with their remaining time, and whose turn it is.</summary>
public sealed class SubGameGobangMainUI : UITopWindow
{
    public SubGameGobangPlayer _LeftUpPlayer;
    public SubGameGobangPlayer _RightDownPlayer;
    public SceneObject? _WaitObj;
    public SceneObject? _WaitLoadObj;
    public SceneObject? _StartObj;
    public SceneObject? _OtherPlayerTurnObj;
    public Text? _ChangeViewTxt;
    public SceneObject? _AgainObj;
    public Text? againWords;

    /// <summary>A message that asks the player to wait until both players have joined.</summary>
    public SceneObject? coming;

    private SubGameGobangManager? _SubGameGobangManager;
    /// <summary>
    /// True until the loading message has been shown once. Hiding the message does not change it.
    /// </summary>
    private bool _IsInitLoad = true;

    private static SubGameGobang? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>();

    public void SetChangeViewTxt(string text) => _ChangeViewTxt?.Value = text;

    public void OnClickChangeView()
    {
        // A known phase other than Running blocks the click. Without any info yet, the view still
        // changes.
        if (Game?.GobangInfo is { Phase: not Phase.Running } || _SubGameGobangManager is not { } board) return;
        // Read the view before ChangeView flips it. The label names the view that the next click
        // leads to: on leaving 2D it becomes "2D".
        SetChangeViewTxt(board._Is2DView ? "2D" : "3D");
        board.ChangeView();
    }

    public void OnClickAgain() => GameService.Instance.CSGobangAgain(true);

    public void SetWaitObjState(bool isShow) => _WaitObj?.IsActive = isShow;

    /// <summary>Shows or hides the message that the game is about to start. Later rounds begin without this message.</summary>
    public void SetWaitLoadObjState(bool isShow)
    {
        // A repeated request to show also ends here, which leaves a message that is already
        // visible on screen.
        if (isShow && !_IsInitLoad) return;
        _WaitLoadObj?.IsActive = isShow;
        _IsInitLoad &= !isShow;
    }

    public void SetStartObjState(bool isShow) => _StartObj?.IsActive = isShow;

    public void SetOtherPlayerTurnObj(bool isShow)
    {
        // Only showing is held back. OnOpeningAnimationEnded makes up for it, and hiding works at
        // any time.
        if (isShow && _SubGameGobangManager is { IsAnimatorPlaying: true }) return;
        _OtherPlayerTurnObj?.IsActive = isShow;
    }

    protected override void OnStart()
    {
        SetWaitObjState(false);
        _WaitLoadObj?.IsActive = false;
        SetStartObjState(false);
        SetOtherPlayerTurnObj(false);
        ShowPlayersOrWaitingMessage(false);
        // Find the board before the first update below, because SetOtherPlayerTurnObj asks it
        // whether the animation is playing.
        _SubGameGobangManager = World.FindFirst<SubGameGobangManager>();
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SubGameGobangInfoUpdate, SubGameGobangInfoUpdate);
        events.AddListener(EventType.SubGameGobangPieceUpdate, SubGameGobangInfoUpdate);
        events.AddListener<SCGobangAgainPush>(EventType.SubGameGobangAgainPush, SCGobangAgainPush);
        events.AddListener(EventType.SubGameGobangAnimatorEnd, OnOpeningAnimationEnded);
        events.AddListener(EventType.SubGameGobangExitPush, OnOpponentLeft);
        // Show info that the game received before these listeners were added.
        SubGameGobangInfoUpdate();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        // The player can change the view only during a round. Before and after it, the game chooses the view.
        _ChangeViewTxt?.Object.Parent!.IsActive = Game is { GobangInfo.Phase: Phase.Running };
        // Without a game, the pattern does not match and the button is hidden.
        _AgainObj?.IsActive = Game is { CanAskForRematch: true };
        againWords?.Value = Game is { OpponentWantsRematch: true } ? "对方想再来一局" : "再来一局";
    }

    private void SubGameGobangInfoUpdate()
    {
        if (Game is not { GobangInfo: { } info } game) return;
        ShowPlayersOrWaitingMessage(true);
        var own = DataManager.Instance.uid;
        if (info.Phase == Phase.Init)
        {
            // A new round is being prepared, so the wait for the opponent's answer is over.
            SetWaitObjState(false);
            if (!game.IsSpectator) SetWaitLoadObjState(true);
        }
        else
        {
            // Black opens the round, so only black's player gets this message. It goes away with
            // the first piece, when Pieces.Count is no longer 0.
            if (game.GetPlayerInfo(own)?.Color == Color.Cblack) SetStartObjState(info.Pieces.Count == 0 && game.IsSelfTurn);
            if (!game.IsSpectator) SetWaitLoadObjState(false);
        }
        var isFirst = true;
        foreach (var player in info.Players.Values)
        {
            // Players see themselves at the lower right and the opponent at the upper left. For a
            // spectator, neither is their own, so the first entry goes up and the next one down.
            var isUp = game.IsSpectator ? isFirst : player.Uid != own;
            (isUp ? _LeftUpPlayer : _RightDownPlayer).SetPlayerData(player);
            isFirst = false;
        }
        // Must follow SetPlayerData, because SetTurnPlayer compares the turn's uid with the player
        // stored there.
        _RightDownPlayer.SetTurnPlayer(info.CurrentTurnUid, info.TurnBeginTime, info.TurnCountdown);
        _LeftUpPlayer.SetTurnPlayer(info.CurrentTurnUid, info.TurnBeginTime, info.TurnCountdown);
        SetOtherPlayerTurnObj(info.Phase == Phase.Running && !game.IsSpectator && !game.IsSelfTurn);
    }

    private void ShowPlayersOrWaitingMessage(bool arePresent)
    {
        _LeftUpPlayer.Object.IsActive = _RightDownPlayer.Object.IsActive = arePresent;
        coming?.IsActive = !arePresent;
    }

    private void SCGobangAgainPush(SCGobangAgainPush? push)
    {
        // Matches only if exactly one player has asked for another round and it is this one. If
        // both have asked, there is nobody to wait for.
        if (push?.SelectedUids is [var only] && only == DataManager.Instance.uid) SetWaitObjState(true);
    }

    private void OnOpeningAnimationEnded()
    {
        // Checks the state again, since the turn may have changed while the animation was playing.
        if (Game is { GobangInfo.Phase: Phase.Running, IsSelfTurn: false, IsSpectator: false }) SetOtherPlayerTurnObj(true);
    }

    /// <summary>Stops waiting for an opponent who has left the game.</summary>
    private void OnOpponentLeft()
    {
        SetWaitObjState(false);
        SetOtherPlayerTurnObj(false);
        // A start time of 0 stops the countdown, because SubGameGobangPlayer.OnFrame skips it.
        _LeftUpPlayer.SetTurnPlayer(0, 0, 0);
        _RightDownPlayer.SetTurnPlayer(0, 0, 0);
    }
}
