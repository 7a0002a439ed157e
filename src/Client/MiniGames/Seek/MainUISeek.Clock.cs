/*
 * Runs the countdown, the magnifier's cool-down display and the list of wanted items. UpdateClock
 * derives both times from server timestamps on each call, so no counter is kept. UpdateTargetList
 * takes a new game state, and when the stage has advanced it calls AnnounceNextStage, which sets
 * m_LockTime to hold the clock. The end time, the magnified items and the item dictionary are
 * shared with the rest of MainUISeek.
 */
using DefProto;
using Color = Engine.Color;
using State = DefProto.FindSomething.Types.State;

namespace Client;

/// <summary>Shows the remaining time in the item search, and the items that players must find now.</summary>
public sealed partial class MainUISeek
{
    private const int StageTime = 2000;
    /// <summary>
    /// A float, so that dividing the remaining milliseconds gives a fraction and not a whole
    /// number.
    /// </summary>
    private const float CoolDownTime = 10000;
    private const int Hurry = 20;
    private const int LastSeconds = 10;
    private static readonly Color m_CountDownColor1 = new(1, 0.9019608f, 0.3372549f);
    private static readonly Color m_CountDownColor2 = new(1, 0.3372549f, 0.3882353f);

    public Text clock;
    public SceneObject clockAlarm;
    public Image coolDown;
    public UISeekTarget targetTemplate;

    private readonly List<UISeekTarget> m_UISeekTargetList = [];
    private int m_CurrentStateIndex;
    private bool m_LockTime;
    /// <summary>
    /// Last digit of the second that was last sounded. The initial -1 equals no digit, so the first
    /// tick is heard.
    /// </summary>
    private int m_SecondUnit = -1;
    private long m_MagnifyingCanUseTime;

    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds_FromCache();

    /// <summary>
    /// The division drops the fraction: 1999 ms gives 1, and anything from 999 down to -999 ms
    /// gives 0.
    /// </summary>
    private int GetSecondsLeft() => (int)(m_EndTimestamp - Now) / 1000;

    private void UpdateClock(State state)
    {
        if (state == State.Failed) SetTime(0);
        else if (state == State.Running && !m_LockTime) SetTime(GetSecondsLeft());
        // With 4000 ms left the fill is 0.4. Once the time has passed the value is negative, and
        // the clamp keeps it at 0.
        coolDown.Fill = Math.Clamp((m_MagnifyingCanUseTime - Now) / CoolDownTime, 0, 1);
    }

    private void SetTime(int seconds)
    {
        if (seconds < 0) return;
        clock.Value = $"{seconds / 60:00}:{seconds % 60:00}";
        var isLast = seconds is > 0 and <= LastSeconds;
        clockAlarm.IsActive = isLast;
        if (seconds <= Hurry) clock.Color = seconds <= LastSeconds ? m_CountDownColor2 : m_CountDownColor1;
        if (clock.Object.Get<Animator>() is { } alarm)
        {
            alarm.Enabled = seconds is > 0 and <= Hurry;
            // A stopped animator can leave the clock at whatever scale it had reached, so the
            // normal size is restored.
            if (!alarm.Enabled) clock.Transform.LocalScale = Vector3.One;
        }
        // Plays the tick once per second, however often the same second is set. The seconds 10 to
        // 1 have the distinct last digits 0, 9, 8 and so on to 1.
        if (!isLast || seconds % 10 == m_SecondUnit) return;
        m_SecondUnit = seconds % 10;
        SoundManager.Instance.PlayEffectMusic(Sounds + "Time1", volume: 0.2f);
    }

    private void UpdateTargetList(SCFindSomethingInfoPush info)
    {
        var index = info.CurrentStage;
        // Compares with the previous stage, so it must run before m_CurrentStateIndex is
        // overwritten. A lower index, as after a restart, clears the magnified items but announces
        // nothing.
        if (m_CurrentStateIndex < index) AnnounceNextStage(info);
        if (index != m_CurrentStateIndex)
        {
            // Magnified items may have been found and removed since, so a missing one is skipped.
            foreach (var uuid in m_MagnifyingList) m_SeekTargetDic.GetValueOrDefault(uuid)?.ResetScale();
            m_MagnifyingList.Clear();
        }
        m_CurrentStateIndex = index;
        if (index < 0 || index >= info.Stages.Count) return;
        var targets = info.Stages[index].Targets;
        // Rows are only added and then reused. The loop below hides surplus rows and those whose
        // target is complete, such as 3 of 3.
        while (m_UISeekTargetList.Count < targets.Count)
            m_UISeekTargetList.Add(targetTemplate.Object.CopyTo(targetTemplate.Object.Parent).Get<UISeekTarget>()!);
        for (var i = 0; i < m_UISeekTargetList.Count; i++)
        {
            var row = m_UISeekTargetList[i];
            row.Object.IsActive = i < targets.Count && targets[i].Finish < targets[i].Count;
            if (row.Object.IsActive) row.SetData(targets[i]);
        }
    }

    /// <summary>Announces the next stage of the level, and stops the clock during the announcement.</summary>
    private void AnnounceNextStage(SCFindSomethingInfoPush info)
    {
        m_LockTime = true;
        m_UISeekMiddleState.SetData(info);
        var end = m_EndTimestamp;
        this.RunAfter(StageTime, () =>
        {
            // Add the time that the announcement took, unless the server has sent a new end time in the meantime.
            if (m_EndTimestamp == end) m_EndTimestamp += StageTime;
            m_LockTime = false;
        });
    }
}
