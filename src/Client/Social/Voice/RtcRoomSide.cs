using DefProto;
using Platform;

namespace Client;

/// <summary>The user's place in one of the two voice rooms that they can be in: joined and left one request after the other.</summary>
/// <param name="isSub">The second room beside the main one.</param>
public sealed class RtcRoomSide(bool isSub)
{
    /// <summary>Stands for the user among those who are heard.</summary>
    private const long Self = 0;

    private readonly Queue<Request> requests = [];
    /// <summary>How loud everybody was since the last report. Written by the threads that carry the sound.</summary>
    private readonly Dictionary<long, uint> volumes = [];
    private readonly HashSet<long> speakers = [];
    private Status status = Status.Exited;
    private Action<Dictionary<long, uint>>? volumeListener;
    private double reportTime;
    private double lastReport;
    private bool isGone;

    private enum Status
    {
        Joining,
        Joined,
        Exiting,
        Exited,
    }

    /// <summary>Hears who can be heard here and who no longer; the user's own uid too.</summary>
    public Action<long, bool>? UserAudioAvailable { get; set; }

    /// <summary>Hears who else is there or comes: people who can talk, not residents of the park.</summary>
    public Action<long>? UserEntered { get; set; }

    /// <summary>Gets what the user says here, on the thread that reads the microphone. The frames serve again for the next.</summary>
    public Action<short[]>? AudioFrame { get; set; }

    public string? RoomId { get; private set; }

    /// <summary>The user speaks here: never in both rooms.</summary>
    public bool IsVoicing { get; private set; }

    public bool WantsMic { get; set; }

    public bool IsMuted { get; set; }

    public bool IsIn => status is Status.Joining or Status.Joined;

    /// <summary>Somebody else in the room has their microphone on.</summary>
    public bool IsAudible(long uid) => speakers.Contains(uid);

    /// <summary>Queues a join. One that comes while the user is in a room is dropped, and its callback never runs.</summary>
    /// <param name="done">Gets 1 or more when the user is in.</param>
    public void RequestJoin(string roomId, Action<int> done) => requests.Enqueue(new Request(roomId, done));

    /// <summary>Queues an exit. One that comes while the user is in no room is dropped, and its callback never runs.</summary>
    public void RequestExit(Action<int> done) => requests.Enqueue(new Request(null, done));

    /// <param name="interval">Seconds between two reports; 0 for none.</param>
    /// <param name="listener">Gets the loudness of everybody who was heard in the room, from 0 to 100; speech is above 30.</param>
    public void ReportVolumes(double interval, Action<Dictionary<long, uint>>? listener) =>
        (reportTime, volumeListener) = (interval, interval > 0 ? listener : null);

    internal void SetVoicing(bool speaks)
    {
        IsVoicing = speaks;
        if (status == Status.Joined) TellVoicing();
        UserAudioAvailable?.Invoke(DataManager.Instance.uid, speaks);
    }

    internal void Step()
    {
        Report();
        if (status is Status.Joining or Status.Exiting || !requests.TryDequeue(out var next)) return;
        if (next.RoomId is { } room && status == Status.Exited) Join(room, next.Done);
        else if (next.RoomId is null && status == Status.Joined) Exit(next.Done);
    }

    internal void OnSpeaker(VoiceSpeaker push)
    {
        if (push.Speaks) speakers.Add(push.Uid);
        else speakers.Remove(push.Uid);
        lock (volumes)
            if (!push.Speaks && volumes.ContainsKey(push.Uid)) volumes[push.Uid] = 0;
        UserAudioAvailable?.Invoke(push.Uid, push.Speaks);
    }

    internal void HearSelf(short[] frame) => Hear(Self, VoiceCodec.Loudness(frame));

    internal void Hear(long uid, uint volume)
    {
        lock (volumes) volumes[uid] = Math.Max(volumes.GetValueOrDefault(uid), volume);
    }

    internal void Clear()
    {
        isGone = true;
        if (status != Status.Exited && !GameService.CheckNull()) GameService.Instance.LeaveVoice(isSub, null);
    }

    private void Join(string room, Action<int> done)
    {
        status = Status.Joining;
        RoomId = room;
        GameService.Instance.EnterVoice(room, isSub, RtcManager.Instance.rtcUserSign, entered =>
        {
            if (isGone) return;
            if (entered) status = Status.Joined;
            else Leave();
            if (entered && IsVoicing) TellVoicing();
            done(entered ? 1 : 0);
        });
    }

    private void Exit(Action<int> done)
    {
        status = Status.Exiting;
        GameService.Instance.LeaveVoice(isSub, () =>
        {
            if (isGone) return;
            Leave();
            done(0);
        });
    }

    private void Leave()
    {
        status = Status.Exited;
        RoomId = null;
        lock (volumes) volumes.Clear();
        speakers.Clear();
    }

    private void TellVoicing() => GameService.Instance.TellVoicing(isSub, IsVoicing);

    private void Report()
    {
        var now = World.Current.Time.RealNow;
        if (volumeListener is null || now - lastReport < reportTime) return;
        Dictionary<long, uint> report;
        lock (volumes)
        {
            if (volumes.Count == 0) return;
            report = new Dictionary<long, uint>(volumes);
            // Whoever falls silent is heard as silent.
            foreach (var uid in report.Keys) volumes[uid] = 0;
        }
        lastReport = now;
        if (report.Remove(Self, out var own)) report[DataManager.Instance.uid] = own;
        volumeListener(report);
    }

    private readonly record struct Request(string? RoomId, Action<int> Done);
}
