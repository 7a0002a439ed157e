/*
 * Shows the teams of a match group, at most one action button, and a time text that serves two
 * clocks. OnOpened fills the panel from its argument and then listens for events that switch the
 * button, start a countdown or report the state of the search. OnFrame redraws the time text: the
 * search timer counts up from a server timestamp, while the countdown runs down on World.Time and
 * invokes CancelMatchAction at its end. Clicks are passed to the caller's actions, and the panel
 * itself changes its button only through SetButtonState.
 */
using DefProto;
using MatchState = DefProto.Match.Types.State;

namespace Client;

/// <summary>The panel of a match group, which has two rival teams, or one team that looks for opponents.</summary>
public sealed class UIMatchModel : UIPopWindow<UIMatchModel.UIMatchModelData>
{
    public Text? m_TitileTxt;
    public Button? m_StartMatchBtn;
    public Button? m_CancelMatchBtn;
    public Button? m_ExitRoomBtn;
    public Button? m_StartGameBtn;
    public MatchGameTroopItem m_TroopTemplate;
    public Text? m_CancelTimeTxt;

    /// <summary>
    /// Rows copied from the template so far. They are reused when the teams change, and new ones
    /// are added only if TroopNum exceeds their number.
    /// </summary>
    private readonly List<MatchGameTroopItem> m_MatchGameTroopItemList = [];
    private UIMatchModelData? data;
    private bool matchingTimerRunning;
    /// <summary>
    /// Server time in milliseconds, whereas m_RecordStartTime holds a World.Time value in seconds.
    /// The two can't be compared.
    /// </summary>
    private long matchingStartTime;
    private bool m_IsShowTimeCountDown;
    private double m_RecordStartTime;
    private int m_RecordDuration;

    public enum ShowBtnEnum
    {
        None = 0,
        StartMatchBtn = 1,
        CancelMatchBtn = 2,
        ExitRoomBtn = 3,
        StartGameBtn = 4,
    }

    protected override void OnOpened(UIMatchModelData? arg)
    {
        if (arg is not { } given) return;
        // Must be set before SetTroopDataInfo, which takes the number of rows from it.
        data = given;
        SetTitileTxt(given.TitileInfo);
        SetTroopDataInfo(given.troopDataList);
        var events = EventDispatcher.Instance;
        events.AddListener<ShowBtnEnum>(EventType.MatchModelShowBtnEnum, SetButtonState);
        events.AddListener<int>(EventType.MatchModelCancelTime, SetCountDownTime);
        events.AddListener<SCMatchStatePush>(EventType.MatchStateUpdate, OnMatchStateUpdate);
        SetButtonState(given.ShowBtnEnum);
        // Hides the time text first, because the search timer started below shows it again if a
        // search is already running.
        SetCancelTimeState(false);
        if (MatchGroupController.Instance.CurrentMatchState == MatchState.Matching)
            StartMatchTimer(MatchGroupController.Instance.MatchingStartTime);
    }

    public void OnClickStartMatch() => data?.StartMatchAction?.Invoke();

    public void OnClickCancelMatch() => data?.CancelMatchAction?.Invoke();

    public void OnClickExitRoom() => data?.ExitRoomAction?.Invoke();

    public void OnClickStartGame() => data?.StartGameAction?.Invoke();

    public void OnClickClose()
    {
        // The window closes before the caller's action runs, so the action can't count on an open
        // panel.
        Close();
        data?.CloseAction?.Invoke();
    }

    public override void OnBtnClose() => OnClickClose();

    /// <summary>
    /// Shows the button that matches the value and hides the others. None matches no button, so it
    /// hides all four.
    /// </summary>
    public void SetButtonState(ShowBtnEnum button)
    {
        m_StartMatchBtn?.Object.IsActive = button == ShowBtnEnum.StartMatchBtn;
        m_CancelMatchBtn?.Object.IsActive = button == ShowBtnEnum.CancelMatchBtn;
        m_ExitRoomBtn?.Object.IsActive = button == ShowBtnEnum.ExitRoomBtn;
        m_StartGameBtn?.Object.IsActive = button == ShowBtnEnum.StartGameBtn;
    }

    public void SetTitileTxt(string title) => m_TitileTxt?.Value = title;

    public void SetTroopDataInfo(List<MatchGameTroopItem.MatchGameTroopItemData> teams)
    {
        var template = m_TroopTemplate.Object;
        template.IsActive = false;
        // TroopNum sets the number of rows, not the length of the list. With TroopNum 2 and one
        // team, the second row is still shown and gets the default value as its data. Without data
        // the comparison is false, so no rows are added.
        while (m_MatchGameTroopItemList.Count < data?.TroopNum)
            m_MatchGameTroopItemList.Add(template.CopyTo(template.Parent).Get<MatchGameTroopItem>()!);
        foreach (var (index, row) in m_MatchGameTroopItemList.Index())
        {
            row.Object.IsActive = true;
            row.SetData(teams.ElementAtOrDefault(index));
        }
    }

    public void SetCancelTimeState(bool isShow) => m_CancelTimeTxt?.Object.IsActive = isShow;

    /// <summary>Starts a countdown. When it ends, the search for opponents is cancelled.</summary>
    /// <param name="seconds">The length of the countdown, or 0 to stop it.</param>
    public void SetCountDownTime(int seconds)
    {
        // Zero and negative values both stop the countdown and hide the text.
        m_IsShowTimeCountDown = seconds >= 1;
        m_RecordStartTime = World.Time.Now;
        m_RecordDuration = seconds;
        SetCancelTimeState(m_IsShowTimeCountDown);
    }

    /// <summary>
    /// Takes the start in server milliseconds. It may lie in the past, so a panel opened during a
    /// search shows the full time spent, not the time since opening.
    /// </summary>
    public void StartMatchTimer(long searchStartTime)
    {
        SetCancelTimeState(true);
        matchingStartTime = searchStartTime;
        matchingTimerRunning = true;
    }

    public void StopMatchTimer()
    {
        SetCancelTimeState(false);
        matchingTimerRunning = false;
    }

    protected override void OnFrame()
    {
        if (matchingTimerRunning && m_CancelTimeTxt is { } text)
        {
            // A search that started 75,000 ms ago is shown as 01:15.
            var time = TimeSpan.FromMilliseconds(TimeUtil.GetServerTimeStampToMilliseconds() - matchingStartTime);
            text.Value = time.ToString(@"mm\:ss");
        }
        // Both clocks write to the same text. If both run, the countdown is written last and is
        // the one seen.
        if (m_IsShowTimeCountDown) SetCancelTimeTxt(World.Time.Now - m_RecordStartTime);
    }

    private void SetCancelTimeTxt(double elapsedSeconds)
    {
        // The cast drops the fraction: with a duration of 10 and 3.7 seconds elapsed, the text
        // shows 7.
        m_CancelTimeTxt?.Value = (m_RecordDuration - (int)elapsedSeconds).ToString();
        if (elapsedSeconds < m_RecordDuration) return;
        // Cleared before the action is invoked, so that the next frame doesn't cancel the search
        // again.
        m_IsShowTimeCountDown = false;
        SetCancelTimeState(false);
        data?.CancelMatchAction?.Invoke();
    }

    private void OnMatchStateUpdate(SCMatchStatePush push)
    {
        // Only these two states affect the timer; a push with another state leaves it as it is.
        if (push.State == MatchState.Cancel) StopMatchTimer();
        else if (push.State == MatchState.Matching) StartMatchTimer(push.MatchingTimestamp);
    }

    public sealed class UIMatchModelData
    {
        public string TitileInfo = "";
        public List<MatchGameTroopItem.MatchGameTroopItemData> troopDataList = [];
        public Action? StartMatchAction;
        public Action? CancelMatchAction;
        public Action? ExitRoomAction;
        public Action? StartGameAction;
        public Action? CloseAction;
        public int TroopNum;
        public ShowBtnEnum ShowBtnEnum;
    }
}
