using State = DefProto.Billiards.Types.State;

namespace Client;

/// <summary>The display above the billiards table: the players' portraits, the time that is left for the turn, and messages.</summary>
public sealed partial class GameControllerTarnby : Component
{
    private const float MessageSpacing = 6;
    private const float MessageTime = 5;
    private const string OwnTurnMessage = "您的回合!";

    /// <summary>The players' portraits. The first and third belong to the left team, the others to the right team.</summary>
    public PlayerIcons[] portraits = [];
    public Animator messageBubble;
    public Text messageBubbleText;
    public SceneObject? joinGameTipGo;

    /// <summary>Says that a teammate is using the cue.</summary>
    public SceneObject _OperationTxtObj;
    public SceneObject faultMessage;

    /// <summary>Says whose turn it is, and what the player has to do.</summary>
    public Text task;
    public BilliardTurnMessage turnMessage;

    /// <summary>Says that another player is still choosing a gift.</summary>
    public SceneObject waitOtherChooseGiftGo;
    public CueControllerTarnby cueController;
    public ShotPowerScript shotPowerScript;

    /// <summary>The sound that warns the player that the time for their turn is running out.</summary>
    public SoundSource? warning;

    private double messageTime = -MessageSpacing;
    private Routine? hideRoutine;

    /// <summary>Whether to show the notice about another player's choice again after a gift animation.</summary>
    [NotASetting]
    public bool showWaitOtherChooseGiftGo { get; set; }

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    private static SubGameBilliard? Game =>
        SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private static long OwnUid => DataManager.Instance.uid;

    public void SetPlayerInfo()
    {
        if (Game is not { LeftTeam: { } left, RightTeam: { } right } game) return;
        for (var i = 0; i < portraits.Length; i++)
        {
            var uid = (i % 2 == 0 ? left : right).PlayerUids.ElementAtOrDefault(i / 2);
            var player = game.GetPlayerInfo(uid);
            portraits[i].Object.IsActive = player is not null;
            if (player is not null) portraits[i].SetData(player, game.IsPlayerOnline(uid));
        }
    }

    public void HideJoinGameTip() => joinGameTipGo?.IsActive = false;

    /// <summary>Shows or hides the name of the teammate who is using the cue.</summary>
    public void SetOperationTxtObjState(bool isShow)
    {
        _OperationTxtObj.IsActive = isShow;
        if (!isShow || Game is not { } game) return;
        _OperationTxtObj.GetBelow<Text>()?.Value = $"{game.GetPlayerInfo(game.CurrentOperator)?.Nickname}正在操作";
        HideOwnTurnMessage();
    }

    private void HideOwnTurnMessage()
    {
        if (messageBubbleText.Value == OwnTurnMessage) HideMessage();
    }

    /// <summary>Cancels the current turn and its messages, because the match is over.</summary>
    internal void OnMatchEnded()
    {
        CancelShot();
        HideMessage();
        Util.DestroySceneObject(turnBanner);
    }

    private void HideMessage()
    {
        // Hide the message at once. Fading it out would briefly show a message that is already hidden.
        hideRoutine?.Stop();
        messageBubble.Play("Hidden");
    }

    public void ShowFaultMessage()
    {
        // Turn the message off and on again to restart its animation.
        faultMessage.IsActive = false;
        faultMessage.IsActive = true;
    }

    public void SetWaitForGiftNoticeVisible(bool isVisible) => waitOtherChooseGiftGo.IsActive = isVisible;

    /// <summary>Shows a message, or delays it if the previous one is too recent.</summary>
    /// <param name="isStillTrue">Returns false if a delayed message is out of date and must be skipped.</param>
    public void showMessage(string message, Func<bool>? isStillTrue = null)
    {
        var delay = MessageSpacing - World.Time.GetSecondsSince(messageTime);
        if (delay <= 0) ShowMessageNow(message);
        else StartRoutine(ShowMessageAfterDelay(message, delay, isStillTrue));
    }

    protected override void OnStart()
    {
        foreach (var portrait in portraits) portrait.Object.IsActive = Game is { IsGameRunning: true } && portrait.Uid != 0;
        _OperationTxtObj.IsActive = faultMessage.IsActive = waitOtherChooseGiftGo.IsActive = turnMessage.Object.IsActive = false;
    }

    protected override void OnEnable()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<DefProto.SCBilliardsGiftInfoPush>(EventType.BilliardGiftInfoPush, ShowGiftBox);
        events.AddListener<long>(EventType.BilliardPlayerLeaveGame, OnPlayerLeaveGame);
        events.AddListener<long>(EventType.BilliardPlayerJoinGame, OnPlayerJoinGame);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        UpdateCountdown();
        task.Value = GetTaskText();
        task.Object.Parent!.IsActive = task.Value.Length > 0;
    }

    /// <summary>Tells the player how to strike. The power bar is above the table, or to its left on an upright screen.</summary>
    private string StrikeInstruction => World.Surface.IsWide ? "往左拉上面的球杆再松手" : "往下拉左边的球杆再松手";

    private string GetTaskText()
    {
        if (Game is not { IsGameRunning: true, CurrentRoundState: { } round } game) return "";
        if (game.CurrentGameEndData is { } end) return GetLossReason(game, round.CurTeamId, end.WinnerTeamId);
        if (!game.IsSelfTeam(round.CurTeamId)) return $"{game.GetTeamName(round.CurTeamId)}的回合";
        if (round.State != State.Sstarting || !game.CanOperate) return "";
        var isFirst = !shotPowerScript.HasStruck && (round.CurPlayerUid == OwnUid || !game.IsPlayerOnline(round.CurPlayerUid));
        if (Table.ballsStriked && Table.ballHand is { IsActive: true }) return isFirst ? "拖动白球，" + StrikeInstruction : "白球可以拖到任意位置，然后击球";
        // Both teammates see this text, so name the player whose turn it is. If that player has left, it's their teammate's turn.
        var currentPlayer = round.CurPlayerUid != OwnUid && game.IsPlayerOnline(round.CurPlayerUid)
            ? game.GetPlayerInfo(round.CurPlayerUid)?.Nickname
            : "你";
        if (isFirst) return $"轮到{currentPlayer}：点桌面瞄准，{StrikeInstruction}";
        if (!Table.ballsStriked) return $"轮到{currentPlayer}：拉满力度条，松手开球";
        if (!Table.playersHaveTypes) return $"轮到{currentPlayer}：先打进一颗彩球，别碰黑八";
        if (Table.HasPottedAllBalls(ownTeam: true)) return $"轮到{currentPlayer}：打进黑八就赢了！";
        return Table.ownSolids ? $"轮到{currentPlayer}：打全色球（1到7号）" : $"轮到{currentPlayer}：打花色球（9到15号）";
    }

    /// <summary>Returns why potting the black ball has lost the match, or an empty text if the match ended differently.</summary>
    private static string GetLossReason(SubGameBilliard game, int currentTeamId, long winnerTeamId)
    {
        if (winnerTeamId == 0 || winnerTeamId == currentTeamId || Table.balls[8].ballActive) return "";
        var name = game.IsSelfTeam(currentTeamId) ? "" : game.GetTeamName(currentTeamId);
        return Table.HasPottedAllBalls(ownTeam: currentTeamId == game.LeftTeam?.TeamId) ? $"{name}打进黑八时犯规了" : $"{name}还没打完自己的球，黑八就进了";
    }

    private void OnPlayerJoinGame(long uid) => Array.Find(portraits, portrait => portrait.Uid == uid)?.SetOnline(true);

    private void OnPlayerLeaveGame(long uid) => Array.Find(portraits, portrait => portrait.Uid == uid)?.SetOnline(false);

    private void ShowMessageNow(string message)
    {
        // Don't show messages over the result of the match.
        if (Game is { CurrentGameEndData: not null }) return;
        messageBubbleText.Value = message;
        messageBubble.Play("ShowBubble");
        messageTime = World.Time.Now;
        hideRoutine?.Stop();
        hideRoutine = StartRoutine(HideMessageAfterDelay());
    }

    private System.Collections.IEnumerator HideMessageAfterDelay()
    {
        yield return Wait.Seconds(MessageTime);
        messageBubble.Play("HideBubble");
    }

    private System.Collections.IEnumerator ShowMessageAfterDelay(string message, float delay, Func<bool>? isStillTrue)
    {
        yield return Wait.Seconds(delay);
        if (isStillTrue?.Invoke() != false) ShowMessageNow(message);
    }
}
