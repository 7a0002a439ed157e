using DefProto;
using Platform;

namespace Client;

/// <summary>The player's connection to a voice room. Each player has two, one for the main room and one for the sub room.</summary>
/// <param name="isSub">Whether the connection is for the sub room, in which players hear broadcasts and the stage.</param>
public sealed class VoiceRoomConnection(bool isSub)
{
    /// <summary>Stands for the player's own uid in the list of volumes.</summary>
    private const long Self = 0;

    /// <summary>How long a microphone counts as on after a sound from it, in seconds.</summary>
    private const double SoundMemory = 1;

    private readonly Queue<Request> requests = [];

    /// <summary>
    /// The highest volume of each speaker since the last report, by uid. Sound threads write to it, so it must be locked.
    /// </summary>
    private readonly Dictionary<long, uint> volumes = [];

    /// <summary>The uids of players who have been heard since the last frame. It's locked together with the volumes.</summary>
    private readonly HashSet<long> heardPlayers = [];

    /// <summary>When each player was last heard, by uid.</summary>
    private readonly Dictionary<long, double> lastSounds = [];

    /// <summary>The uids of players whose clients report that their microphone is on.</summary>
    private readonly HashSet<long> reportedSpeakers = [];

    /// <summary>The uids of all players whose microphone is on.</summary>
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

    /// <summary>
    /// Runs when a player in the room turns their microphone on or off. Receives their uid and whether the microphone is on.
    /// </summary>
    public Action<long, bool>? UserAudioAvailable { get; set; }

    /// <summary>Runs for each human player who is in the room already, or joins it later. Receives their uid.</summary>
    public Action<long>? UserEntered { get; set; }

    /// <summary>
    /// Receives the player's own voice, on the microphone's thread. The array is reused, so copy the samples to keep them.
    /// </summary>
    public Action<short[]>? AudioFrame { get; set; }

    public string? RoomId { get; private set; }

    /// <summary>Whether the player's microphone is on in this room. It is never on in both rooms at once.</summary>
    public bool IsVoicing { get; private set; }

    public bool WantsMic { get; set; }

    public bool IsMuted { get; set; }

    public bool IsIn => status is Status.Joining or Status.Joined;

    /// <summary>Returns whether another player in the room has their microphone on.</summary>
    public bool HasMicrophoneOn(long uid) => speakers.Contains(uid);

    /// <summary>Queues a request to join a room. The request is ignored if the player is still in another room when it runs.</summary>
    /// <param name="onJoined">Receives 1 if the player has joined the room, or 0 if that has failed. Never runs for ignored
    /// requests.</param>
    public void RequestJoin(string roomId, Action<int> onJoined) => requests.Enqueue(new Request(roomId, onJoined));

    /// <summary>Queues a request to leave the room. The request is ignored if the player isn't in a room when it runs.</summary>
    public void RequestExit(Action<int> onLeft) => requests.Enqueue(new Request(null, onLeft));

    /// <param name="interval">Seconds between two reports, or 0 to end them.</param>
    /// <param name="listener">Receives the volume of each speaker by uid, from 0 to 100. Values above 30 count as speech.</param>
    public void SetVolumeListener(double interval, Action<Dictionary<long, uint>>? listener) =>
        (reportTime, volumeListener) = (interval, interval > 0 ? listener : null);

    internal void SetMicrophoneOn(bool isOn)
    {
        IsVoicing = isOn;
        if (status == Status.Joined) ReportMicrophoneState();
        UserAudioAvailable?.Invoke(DataManager.Instance.uid, isOn);
    }

    internal void Step()
    {
        UpdateSpeakers();
        SendVolumeReport();
        if (status is Status.Joining or Status.Exiting || !requests.TryDequeue(out var next)) return;
        if (next.RoomId is { } room && status == Status.Exited) JoinRoom(room, next.Done);
        else if (next.RoomId is null && status == Status.Joined) Exit(next.Done);
    }

    internal void OnOtherMicrophoneChanged(VoiceSpeaker push)
    {
        if (push.Speaks) reportedSpeakers.Add(push.Uid);
        else reportedSpeakers.Remove(push.Uid);
    }

    internal void UpdateOwnHighestVolume(short[] frame) => UpdateHighestVolume(Self, VoiceCodec.GetVolume(frame));

    internal void UpdateHighestVolume(long uid, uint volume)
    {
        lock (volumes)
        {
            volumes[uid] = Math.Max(volumes.GetValueOrDefault(uid), volume);
            if (uid != Self) heardPlayers.Add(uid);
        }
    }

    internal void Clear()
    {
        isGone = true;
        if (status != Status.Exited && !GameService.CheckNull()) GameService.Instance.LeaveVoiceRoom(isSub, null);
    }

    private void JoinRoom(string newRoomId, Action<int> done)
    {
        status = Status.Joining;
        RoomId = newRoomId;
        GameService.Instance.EnterVoice(newRoomId, isSub, RtcManager.Instance.rtcUserSign, entered =>
        {
            if (isGone) return;
            if (entered) status = Status.Joined;
            else ForgetRoom();
            if (entered && IsVoicing) ReportMicrophoneState();
            done(entered ? 1 : 0);
        });
    }

    private void Exit(Action<int> done)
    {
        status = Status.Exiting;
        GameService.Instance.LeaveVoiceRoom(isSub, () =>
        {
            if (isGone) return;
            ForgetRoom();
            done(0);
        });
    }

    private void ForgetRoom()
    {
        status = Status.Exited;
        RoomId = null;
        lock (volumes)
        {
            volumes.Clear();
            heardPlayers.Clear();
        }
        lastSounds.Clear();
        reportedSpeakers.Clear();
        speakers.Clear();
    }

    private void ReportMicrophoneState() => GameService.Instance.ReportSpeaking(isSub, IsVoicing);

    /// <summary>
    /// Finds out whose microphone is on. Everybody who is heard counts, whatever their client reports, so that others can see who it is.
    /// </summary>
    private void UpdateSpeakers()
    {
        var now = World.Current.Time.RealNow;
        lock (volumes)
        {
            foreach (var uid in heardPlayers) lastSounds[uid] = now;
            heardPlayers.Clear();
        }
        // PERF: Allocate no memory while nobody speaks, because this runs in every frame.
        if (lastSounds.Count + reportedSpeakers.Count + speakers.Count == 0) return;
        foreach (var uid in lastSounds.Keys.Union(reportedSpeakers).Union(speakers).ToList())
        {
            if (lastSounds.TryGetValue(uid, out var last) && now - last >= SoundMemory) lastSounds.Remove(uid);
            var isOn = reportedSpeakers.Contains(uid) || lastSounds.ContainsKey(uid);
            if (isOn ? !speakers.Add(uid) : !speakers.Remove(uid)) continue;
            lock (volumes)
                if (!isOn && volumes.ContainsKey(uid)) volumes[uid] = 0;
            UserAudioAvailable?.Invoke(uid, isOn);
        }
    }

    private void SendVolumeReport()
    {
        var now = World.Current.Time.RealNow;
        if (volumeListener is null || now - lastReport < reportTime) return;
        Dictionary<long, uint> report;
        lock (volumes)
        {
            if (volumes.Count == 0) return;
            report = new Dictionary<long, uint>(volumes);
            // Set the volumes to 0 instead of removing them, so that the next report shows who has fallen silent.
            foreach (var uid in report.Keys) volumes[uid] = 0;
        }
        lastReport = now;
        if (report.Remove(Self, out var own)) report[DataManager.Instance.uid] = own;
        volumeListener(report);
    }

    private readonly record struct Request(string? RoomId, Action<int> Done);
}
