/*
 * Update does its work on every eleventh call while lucky bags are shown. It compares the voice
 * state of both partners with the last known one, and a change resets the series of reports. While
 * both are in voice, a series begins once the player speaks, and ends after its eighth report if
 * there was no speech since its start.
 */
namespace Client;

/// <summary>Tells the server every 30 seconds that the player is talking with their partner. This fills the couple's lucky bag.</summary>
public sealed partial class BlindBoxDataManager
{
    private const int TickFrames = 11;
    private const float m_MiddleSendTime = 30;
    private const int MostReports = 8;
    private const float HintPause = 2;

    private int m_FrameIndex;

    /// <summary>When speech begins to count as talking with the partner, in seconds of real time.</summary>
    private double m_RecordStartTime;

    /// <summary>When the current series of reports began, in seconds of real time, or -1 until the player speaks.</summary>
    private double m_RecordStartCanSendTime = -1;
    private int m_SendIndex;
    private double m_RecordLastSendTime = -1;

    private static double Now => World.Current.Time.RealNow;

    public void Update()
    {
        if (!IsShowBlindBoxModel() || ++m_FrameIndex < TickFrames) return;
        m_FrameIndex = 0;
        var isTogether = IsInVoice && m_CPIsInVoice;
        if (isTogether != IsInSameVoiceRoom) OnSharedVoiceChannelChanged(isTogether);
        if (isTogether) ReportTalkingWithPartner();
    }

    private void OnSharedVoiceChannelChanged(bool isInSameChannel)
    {
        IsInSameVoiceRoom = isInSameChannel;
        EventDispatcher.Instance.DispatchEvent(EventType.SelfAndCPInSameVoiceRoomChange, isInSameChannel);
        m_RecordStartTime = Now;
        (m_SendIndex, m_RecordStartCanSendTime, m_RecordLastSendTime) = (0, -1, -1);
    }

    private void ReportTalkingWithPartner()
    {
        double lastSpeakTime = DataManager.Instance.lastSpeakTime;
        if (m_RecordStartCanSendTime < 0)
        {
            if (lastSpeakTime > m_RecordStartTime) m_RecordStartCanSendTime = Now;
            return;
        }
        // The first report goes out on the run after the series begins, the second after more than
        // 30 seconds, and the eighth after more than 210.
        if (Now - m_RecordStartCanSendTime > m_MiddleSendTime * m_SendIndex)
        {
            GameService.Instance.CSBlindboxUpdateReq(null, OnReportFailed);
            m_SendIndex++;
        }
        if (m_SendIndex < MostReports) return;
        if (lastSpeakTime > m_RecordStartCanSendTime)
        {
            // Moves the start to the last speech and takes off the reports due before it. If that
            // was 45 seconds in, ceil(45 / 30) = 2 leaves an index of 6, so the next report is due
            // 45 + 180 = 225 seconds after the old start.
            m_SendIndex -= (int)Math.Ceiling(Math.Floor(lastSpeakTime - m_RecordStartCanSendTime) / m_MiddleSendTime);
            m_RecordStartCanSendTime = lastSpeakTime;
            return;
        }
        (m_SendIndex, m_RecordStartCanSendTime, m_RecordStartTime) = (0, -1, Now);
    }

    private void OnReportFailed(string errorCode, string errorMessage)
    {
        var now = World.Current.Time.Now;
        // The first failure after a reset only starts the clock, because the difference is then 0.
        // A later one can show the hint once more than 2 seconds of game time have passed.
        if (m_RecordLastSendTime < 0) m_RecordLastSendTime = now;
        if (now - m_RecordLastSendTime <= HintPause) return;
        if (IsPartnerVersionTooOld(errorCode, errorMessage)) Util.ShowFlyText("你的CP版本过低，无法开启福袋。");
        m_RecordLastSendTime = now;
    }

    internal static bool IsPartnerVersionTooOld(string errorCode, string errorMessage) =>
        errorCode == "OBE-505" || errorMessage == "couple is low version";
}
