/*
 * Fills the announcement of a new level and counts down to its start on the server's clock.
 * SetData stores the start time and sets m_IsInit, which lets OnFrame run the countdown until it
 * hides the object and starts the music through MainUISeek. Show is static because
 * UISeekMiddleState lists its targets with it too.
 */
using DefProto;

namespace Client;

/// <summary>Announces a new level, with the items to find, the available time, and a countdown to its start.</summary>
public sealed class UISeekFirstPhase : Component
{
    private const string Sounds = "Assets/Art_MiniGame/Content/Seek/Sound/";

    public Text m_LevelTxt;
    public Text countDown;
    public Text time;
    public Text[] m_FindSomethingTxtArray = [];
    public MainUISeek m_MainUISeek;

    private long m_StartTime;
    private int m_CurrentIndex = -1;
    private bool m_IsInit;

    /// <summary>Lists the items that players must find in the current stage, one per line.</summary>
    internal static void Show(Text[] lines, SCFindSomethingInfoPush info)
    {
        // A stage outside the list gives null, which blanks and hides every line below.
        var targets = info.CurrentStage >= 0 && info.CurrentStage < info.Stages.Count ? info.Stages[info.CurrentStage].Targets : null;
        for (var i = 0; i < lines.Length; i++)
        {
            var target = i < targets?.Count ? targets[i] : null;
            var words = target is null ? null : TableManager.Instance.GetFindSomethingKeyWordsByID(target.KeyId)?.KeyWords;
            lines[i].Value = words is null ? "" : $"{words} X{target!.Count}";
            lines[i].Object.IsActive = words is not null;
        }
    }

    /// <summary>Announces a new level.</summary>
    /// <param name="info">The level, or null to hide the announcement.</param>
    public void SetData(SCFindSomethingInfoPush? info)
    {
        Object.IsActive = info is not null;
        if (info is null) return;
        m_IsInit = true;
        m_StartTime = info.StartTimestamp;
        m_LevelTxt.Value = "关卡" + info.Level.ToString();
        Show(m_FindSomethingTxtArray, info);
        // Whole seconds, rounded down: 90500 ms gives 90, shown as 01:30.
        var seconds = (int)(info.EndTimestamp - info.StartTimestamp) / 1000;
        time.Value = $"{seconds / 60:00}:{seconds % 60:00}";
        m_CurrentIndex = -1;
    }

    protected override void OnFrame()
    {
        if (!m_IsInit) return;
        var left = m_StartTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        // The countdown ends when less than a full second is left: 1000 ms still shows 1, while
        // 999 ms hides the announcement.
        if (left > 999)
        {
            SetCountDown((int)(left / 1000));
            return;
        }
        m_IsInit = false;
        Object.IsActive = false;
        SoundManager.Instance.PlayEffectMusic(Sounds + "Time2", volume: 0.2f);
        m_MainUISeek.PlayBgMusic(true);
    }

    private void SetCountDown(int seconds)
    {
        // With 5 seconds left the display stays at 3 until 2 is reached. The comparison below
        // keeps the sound to one per digit, although this runs each frame.
        var digit = Math.Clamp(seconds, 1, 3);
        if (digit == m_CurrentIndex) return;
        m_CurrentIndex = digit;
        countDown.Value = digit.ToString();
        SoundManager.Instance.PlayEffectMusic(Sounds + "Time1", volume: 0.2f);
    }
}
