/*
 * Pings the server about every 10 seconds and reports response time, frame rate and session state
 * about every 30. StartHeartBeat resets the counters and must run first; after that OnFrame
 * advances both timers, but only while GameService.ConnectOk holds. Ping and ReportHeartBeat share
 * the response time: an answer makes it usable, and a report marks it as outdated if a ping is
 * unanswered or has failed. PingValue then shows the waiting time instead.
 */
namespace Client;

/// <summary>Regularly pings the server, to keep the session alive and to measure its response time.</summary>
public sealed class HeartBeatManager : SingletonPersistent<HeartBeatManager>
{
    public const int pingInterval = 10;
    public const int trackPointInterval = 30;

    private MtrWatcher mtrWatcher = new();
    private bool startHeartBeat;
    private float pingTimer;
    private bool isInPinging;
    /// <summary>
    /// Starts as true so that the first ping sets sendPingStamp.
    /// </summary>
    private bool lastPingSuccess = true;
    private long sendPingStamp;
    private float pingValue;
    /// <summary>
    /// While this is true, PingValue is the last response time or the current wait, whichever is
    /// longer: after an answer in 80 ms, a ping that has been waiting for 200 ms gives 200.
    /// Otherwise it is the waiting time alone.
    /// </summary>
    private bool hasUseablePingValue;
    private int pingTrackIndex;
    private float heartBeatTimer;
    private int heartBeatTrackIndex;
    private int frameCountBetweenHeartBeat;
    private double lastHeartBeatTime;

    /// <summary>Milliseconds that the server took to answer the last ping, or has taken so far.</summary>
    public float PingValue => hasUseablePingValue ? MathF.Max(pingValue, isInPinging ? WaitingTime : 0) : WaitingTime;

    private long WaitingTime => TimeUtil.GetLocalTimeStampToMilliseconds_FromCache() - sendPingStamp;

    /// <summary>Returns the IEEE 754 remainder, which can be negative.</summary>
    public static float Mod(float dividend, float divisor) => MathF.IEEERemainder(dividend, divisor);

    /// <param name="firstPing">Milliseconds that the login took.</param>
    public void StartHeartBeat(float firstPing)
    {
        // Both timers start full, so the first frame with a connection pings and reports without
        // waiting for an interval.
        heartBeatTimer = trackPointInterval;
        pingTimer = pingInterval;
        frameCountBetweenHeartBeat = heartBeatTrackIndex = pingTrackIndex = 0;
        lastHeartBeatTime = World.Time.RealNow;
        SetPing(firstPing);
        isInPinging = false;
        mtrWatcher = new MtrWatcher();
        startHeartBeat = true;
    }

    public void DebugSetPingValue(float milliseconds) => SetPing(milliseconds);

    protected override void OnFrame()
    {
        // Runs before the check below, so the watcher's clock goes on while there is no
        // connection.
        mtrWatcher.Update(World.Time.RealNow);
        if (!startHeartBeat || !GameService.Instance.ConnectOk) return;
        pingTimer += World.Time.UnscaledDelta;
        // Only one ping is under way at a time. The timer keeps counting meanwhile, so after an
        // answer that took longer than the interval the next ping leaves on the following frame.
        if (pingTimer >= pingInterval && !isInPinging) Ping();
        frameCountBetweenHeartBeat++;
        heartBeatTimer += World.Time.UnscaledDelta;
        if (heartBeatTimer >= trackPointInterval) ReportHeartBeat();
    }

    private void SetPing(float milliseconds)
    {
        pingValue = milliseconds;
        hasUseablePingValue = true;
    }

    private void Ping()
    {
        // Keeps the surplus, so that late pings don't shift the rhythm. At 12 the timer goes to 2
        // and the next ping is due in 8 seconds; at 16 it goes to -4 and the next is due in 14.
        // Both lead back to multiples of 10.
        pingTimer = Mod(pingTimer, pingInterval);
        pingTrackIndex++;
        // Set before the call, so that a callback that runs immediately isn't overwritten.
        isInPinging = true;
        // If several pings fail in a row, measure the waiting time from the first one.
        if (lastPingSuccess) sendPingStamp = TimeUtil.GetLocalTimeStampToMilliseconds_FromCache();
        Util.PingAndSyncTime(took =>
        {
            SetPing(took);
            isInPinging = false;
            lastPingSuccess = true;
            mtrWatcher.RecvPing(pingTrackIndex, World.Time.RealNow);
        }, () => isInPinging = lastPingSuccess = false);
        mtrWatcher.SendPing(pingTrackIndex, World.Time.RealNow);
    }

    private void ReportHeartBeat()
    {
        heartBeatTrackIndex++;
        heartBeatTimer = Mod(heartBeatTimer, trackPointInterval);
        var elapsed = World.Time.RealNow - lastHeartBeatTime;
        lastHeartBeatTime = World.Time.RealNow;
        // Reports how long the server has been silent, but leaves the value marked as unusable.
        // Only SetPing makes it usable again.
        if (!hasUseablePingValue) pingValue = TimeUtil.GetLocalTimeStampToMilliseconds() - sendPingStamp;
        // Filled before the flag is cleared below, so this report still carries the last measured
        // time. The frame rate is frames divided by real seconds: 1800 frames in 30 seconds give
        // 60, and the check for zero avoids a division by it.
        var map = new Dictionary<string, string>
        {
            ["ping"] = pingValue.ToString(),
            ["fps_30"] = (elapsed > 0 ? (int)(frameCountBetweenHeartBeat / elapsed) : 0).ToString(),
            ["index"] = heartBeatTrackIndex.ToString(),
            ["pingIndex"] = pingTrackIndex.ToString(),
            ["orientation"] = PlatformCompatManager.Instance.Orientation.ToString(),
        };
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.Normal) AddParkValues(map);
        // The last response time is outdated if a newer ping has failed or is still unanswered.
        if (isInPinging || !lastPingSuccess) hasUseablePingValue = false;
        frameCountBetweenHeartBeat = 0;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_HEART_BEAT, map);
    }

    /// <summary>
    /// Adds what is available. The managers may not exist yet, so each is checked before use, and
    /// without a DataManager the fields added so far are still sent.
    /// </summary>
    private void AddParkValues(Dictionary<string, string> reportFields)
    {
        if (!VoiceRoomManager.CheckNull())
        {
            reportFields["is_in_voice_room"] = VoiceRoomManager.Instance.IsInVoiceMainRoom.ToString();
            reportFields["current_roomId"] = VoiceRoomManager.Instance.CurrentVoiceMainRoomId ?? "";
        }
        reportFields["audio_recording_source"] = LogUtil.ConvertListToString(PlatformCompatManager.Instance.GetAudioRecordingSource());
        if (!GameManager.CheckNull() && GameManager.Instance.mainUI is { } screen)
        {
            reportFields["min_fps"] = ((int)Math.Min(screen.minFPS, int.MaxValue)).ToString();
            reportFields["min_fps_time"] = ((int)screen.minFPSTime).ToString();
            // Reset after reading, so that each report has the lowest rate since the one before.
            screen.minFPS = float.MaxValue;
        }
        if (DataManager.CheckNull()) return;
        var data = DataManager.Instance;
        reportFields["team_id"] = data.selfTeamID.ToString();
        // A time of 0 means that the player hasn't spoken. Having spoken at second 100 counts as
        // talking at 125, but no longer at 130.
        var talks = data.lastSpeakTime > 0 && World.Time.RealNow - data.lastSpeakTime < 30;
        reportFields["is_talk"] = talks ? "1" : "0";
        if (talks)
        {
            reportFields["sence"] = "10";
            reportFields["mic_world_room_id "] = data.lastSpeakRoomID;
        }
        if (data.gameReadyData is { } ready) reportFields["contest_type"] = ready.GameType.ToString();
        reportFields["contest_state"] = data.activityState.ToString();
    }
}
