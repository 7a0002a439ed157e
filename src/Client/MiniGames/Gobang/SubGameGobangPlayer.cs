/*
 * Shows a player's name, picture, colour and result, and runs the timer for their turn.
 * SetPlayerData has to come first, because SetTurnPlayer does nothing until a player is stored.
 * SetTurnPlayer then keeps the start and length of the turn, from which OnFrame works out the
 * timer image. A start time of 0 means that this player has no running turn.
 */
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;
using PlayerInfo = DefProto.Gobang.Types.Player;

namespace Client;

/// <summary>Shows one of the two gobang players, with the time that they have left for their move.</summary>
public sealed class SubGameGobangPlayer : Component
{
    public SceneObject? _BlackPieceObj;
    public SceneObject? _WhitePieceObj;
    public Text? _PlayerNameTxt;
    public Image? _PlayerIconImg;
    public Image? _TimerImg;

    /// <summary>Visible during this player's turn.</summary>
    public SceneObject? _TurnObj;

    /// <summary>Visible if this player has won the round.</summary>
    public SceneObject? won;

    private PlayerInfo? _Player;
    private long _BeginTime;
    private long _TurnCountDownTime;

    private static Phase? GamePhase => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()?.GobangInfo?.Phase;

    public void SetPlayerData(PlayerInfo? player)
    {
        if (player is null) return;
        _Player = player;
        // A player without a colour yet leaves both piece icons as they are.
        if (player.Color != Color.Cidle)
        {
            _BlackPieceObj?.IsActive = player.Color == Color.Cblack;
            _WhitePieceObj?.IsActive = player.Color == Color.Cwhite;
        }
        won?.IsActive = player.Result == PlayerInfo.Types.Result.Rwin;
        _PlayerNameTxt?.Value = player.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(_PlayerIconImg, player.PhotoUrl);
    }

    public void SetTurnPlayer(long currentPlayerUid, long turnStartTime, long turnDuration)
    {
        if (_Player is not { } player) return;
        var isRunning = player.Uid == currentPlayerUid && GamePhase == Phase.Running;
        _BeginTime = isRunning ? turnStartTime : 0;
        _TurnCountDownTime = turnDuration;
        _TurnObj?.IsActive = isRunning;
        // Out of turn, the timer is shown full, and OnFrame no longer changes it.
        if (!isRunning) SetTimeImgFillAmount(1);
    }

    public void SetTimeImgFillAmount(float shareOfTimeLeft) => _TimerImg?.Fill = shareOfTimeLeft;

    /// <summary>
    /// SetTurnPlayer may have run before OnStart, so the stored start time decides instead of
    /// simply hiding the object.
    /// </summary>
    protected override void OnStart() => _TurnObj?.IsActive = _BeginTime != 0;

    protected override void OnFrame()
    {
        // The check of the duration also prevents a division by zero below.
        if (_BeginTime == 0 || _TurnCountDownTime <= 0 || GamePhase == Phase.Init) return;
        // Times are in milliseconds: 12,000 of 30,000 elapsed gives 1 - 0.4 = 0.6. The cast to
        // float comes before the division, which would otherwise drop the fraction.
        SetTimeImgFillAmount(1 - (float)(TimeUtil.GetServerTimeStampToMilliseconds() - _BeginTime) / _TurnCountDownTime);
    }
}
