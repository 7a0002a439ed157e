/*
 * Drives the text and sounds of the race screen from the state of the current race. Each frame,
 * UpdateText turns the race's phase and deadlines into a state and a number, and SetMainText
 * changes the screen only when that pair differs from the last one. This keeps sounds from being
 * repeated every frame. Joystick input goes the other way, through MoveInput to the race.
 */
using Phase = DefProto.BridgeRace.Types.Phase;

namespace Client;

/// <summary>The screen of the bridge race, with the countdown, the ranking, the racers' names and the joystick.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed partial class UISubGameBridgeRaceMain : UITopWindow
{
    /// <summary>
    /// In milliseconds. While less than this has passed since the start, the hint about the goal
    /// stays visible.
    /// </summary>
    private const int HintTime = 10001;

    public Text TextTime;
    public Text TextWinner;
    public SceneObject nodeWinner;
    public SceneObject nodeTime;
    public SceneObject againWaiting;
    public SceneObject nodeSpector;
    public SubGameVirtualJoystick Joystick;

    private MainTextState textState;
    private long textTimeOffset;
    private string winnerNameStr = "";

    public enum MainTextState
    {
        None = 0,
        Waiting = 1,
        CountdownStart = 2,
        Running = 3,
        CountdownEnd = 4,
        Sellte = 5,
    }

    private static SubGameBridgeRace? subGameMode => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    public void MoveInput(Vector2 direction)
    {
        // Shortens only vectors that are too long, so a slight push keeps its strength: (3, 4)
        // becomes (0.6, 0.8), but (0.3, 0.4) stays as it is.
        if (direction.Length() > 1) direction = Maths.Normalize(direction);
        subGameMode?.MoveInput(direction.X, direction.Y);
    }

    public void OnClickChangeFollower() => subGameMode?.ChangeFollowUid();

    public void ShowAgainWaiting() => againWaiting.IsActive = true;

    protected override void OnStart()
    {
        itemTemplate.Object.IsActive = playerTipTemplate.Object.IsActive = againWaiting.IsActive = false;
        nodeSpector.IsActive = subGameMode?.IsSpectator() == true;
        Joystick.Object.IsActive = !nodeSpector.IsActive;
        Joystick.joystickOutputEvent += MoveInput;
        // Must come after the joystick is switched on above, because a race that is already
        // settled hides it here, and SetMainText wouldn't hide it again for an unchanged state.
        UpdateText();
        OnRankUpdate();
        EventDispatcher.Instance.AddListener(EventType.BridgeRaceRankUpdate, OnRankUpdate);
    }

    protected override void OnFrame() => UpdateText();

    /// <summary>Updates the positions of the names after the racers and the camera have moved.</summary>
    protected override void OnAfterFrame()
    {
        foreach (var tip in playerTips) tip.UpdateTip();
    }

    /// <summary>
    /// Rounds up, so that 2001 ms shows as 3 and a countdown reaches 0 only when no time is left.
    /// </summary>
    private static long ToSeconds(long milliseconds) => (long)MathF.Ceiling(milliseconds / 1000f);

    private void UpdateText()
    {
        if (subGameMode is not { } game) return;
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        switch (game.Phase)
        {
            case Phase.Settle or Phase.End: SetMainText(MainTextState.Sellte, 0); break;
            case Phase.Init: SetMainText(MainTextState.Waiting, 0); break;
            case Phase.Running when now < game.beginDeadlineTime:
                SetMainText(MainTextState.CountdownStart, ToSeconds(game.beginDeadlineTime - now)); break;
            // The end deadline stays below 1 until the final countdown begins. Here the number is
            // only a flag: 1 shows the hint, 0 hides it.
            case Phase.Running when game.endDeadlineTime < 1:
                SetMainText(MainTextState.Running, now - game.beginDeadlineTime < HintTime ? 1 : 0); break;
            case Phase.Running: SetMainText(MainTextState.CountdownEnd, ToSeconds(Math.Max(game.endDeadlineTime - now, 0))); break;
        }
    }

    private void SetMainText(MainTextState state, long number)
    {
        if (state == textState && number == textTimeOffset) return;
        // The range applies to both countdowns, so each ticks at 3, 2 and 1.
        if (state is MainTextState.CountdownStart or MainTextState.CountdownEnd && number is > 0 and <= 3)
            SoundManager.Instance.Play("tick");
        else if (state == MainTextState.Running && textState == MainTextState.CountdownStart) SoundManager.Instance.Play("begin");
        else if (state == MainTextState.Sellte && textState != MainTextState.None) SoundManager.Instance.Play("over");
        (textState, textTimeOffset) = (state, number);
        if (state == MainTextState.Sellte) Joystick.Object.IsActive = false;
        nodeWinner.IsActive = state == MainTextState.CountdownEnd;
        nodeTime.IsActive = state is MainTextState.Waiting or MainTextState.CountdownStart
            || (state == MainTextState.Running && number != 0);
        switch (state)
        {
            case MainTextState.Waiting: TextTime.Value = "等待其他玩家加载中"; break;
            case MainTextState.CountdownStart: TextTime.Value = $"{number}秒后开始"; break;
            case MainTextState.Running when number != 0: TextTime.Value = "收集砖块前往终点"; break;
            case MainTextState.CountdownEnd: TextWinner.Value = $"{GetWinnerNameStr()}率先到达终点\n比赛将在{number}秒后结束"; break;
        }
    }

    /// <summary>Returns the names of the two players whose team reached the finish first.</summary>
    private string GetWinnerNameStr()
    {
        // Cached once found. Until the ranking has a first entry and its team has exactly two
        // players, the result is empty and the search is repeated at the next change of the
        // number.
        if (winnerNameStr.Length == 0
            && subGameMode is { rankList: [var first, ..] } game
            && game.GetPlayerGameDataWithTeamID(first.TeamId) is [var one, var other])
            winnerNameStr = $"{one.Nickname}和{other.Nickname}";
        return winnerNameStr;
    }
}
