/*
 * Sends a photo at once, but builds a voice message over many frames. OnClickRecord creates note,
 * the microphone callback appends encoded packets to it, and OnFrame ends the recording at the
 * maximum length or when no sound arrives. A non-null note means that a recording is running, and
 * StopRecording is the one place that ends it.
 */
using DefProto;
using Platform;
using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;
using MessageType = Client.SocialChatMsgDataManager.MessageType;

namespace Client;

/// <summary>Sends photos of the park and voice messages to friends.</summary>
public sealed partial class UISocialize
{
    private const float HintTime = 1;
    private const int PhotoWidth = 1280;
    private const int PhotoHeight = 720;

    /// <summary>Seconds without any sound data after which the game reports a missing microphone.</summary>
    private const double MicrophoneTimeout = 1.5;
    private const int MinVoiceLength = 500;
    private const int MaxVoiceLength = 60_000;

    public SceneObject recording;
    public Text recordingText;

    private MemoryStream? note;
    /// <summary>
    /// Milliseconds of sound received, counted by packets and not by the clock. It keeps its value
    /// after a recording, until the next one starts.
    /// </summary>
    private int recorded;
    private double recordingSince;

    /// <summary>Sends a photo of what the player sees, except on screens without a 3D scene.</summary>
    public void OnClickPhoto()
    {
        if (World.FindFirst<Model>() is null
            || World.Visuals.MainCamera is not { } camera
            || Util.CaptureScreenD(camera, PhotoWidth, PhotoHeight) is not { } photo)
        {
            Util.ShowFlyText("现在拍不了照片", HintTime);
            return;
        }
        // Send before ShowSentMessage, which increments Messages.Flag. In the reverse order, the
        // sent and the shown message would have different flags.
        ImManager.Instance.SendPicture(Sessions.CurrentSelectAccount, MessageMedia.EncodeJpeg(photo), Messages.Flag);
        ShowSentMessage(new ChatMsgData { messageType = MessageType.ImageMessage, imageSprite = photo });
        input.Focus();
    }

    /// <summary>Starts to record a voice message, or stops the recording and sends it.</summary>
    public void OnClickRecord()
    {
        if (note is not null)
        {
            StopRecording(true);
            return;
        }
        var codec = new VoiceCodec();
        note = new MemoryStream();
        recorded = 0;
        recordingSince = World.Time.RealNow;
        recording.IsActive = true;
        var isThere = RtcManager.Instance.TryRecordVoice(frame =>
        {
            // Drops a frame that arrives after the recording has ended.
            if (note is null) return;
            VoiceNote.AddPacket(note, codec.Encode(frame));
            recorded += VoiceNote.PacketMilliseconds;
        });
        if (!isThere) ReportMissingMicrophone();
    }

    protected override void OnFrame()
    {
        if (note is null) return;
        // Whole seconds, rounded down: 2900 ms shows as "2s".
        recordingText.Value = (recorded / 1000).ToString() + "s";
        // The timeout applies only until the first packet, so a later gap in the sound doesn't end
        // the recording.
        if (recorded == 0 && World.Time.RealNow - recordingSince > MicrophoneTimeout) ReportMissingMicrophone();
        else if (recorded >= MaxVoiceLength) StopRecording(true);
    }

    private void ReportMissingMicrophone()
    {
        StopRecording(false);
        Util.ShowFlyText("没有找到麦克风", HintTime);
    }

    private void StopRecording(bool shouldSend)
    {
        // Does nothing without a recording, so closing the window or changing the conversation can
        // call it regardless.
        if (note is not { } recordedNote) return;
        note = null;
        recording.IsActive = false;
        RtcManager.Instance.TryRecordVoice(null);
        if (!shouldSend) return;
        // A recording of 499 ms is discarded, and one of 500 ms is sent.
        if (recorded < MinVoiceLength)
        {
            Util.ShowFlyText("说话时间太短", HintTime);
            return;
        }
        ImManager.Instance.SendVoice(Sessions.CurrentSelectAccount, recordedNote.ToArray(), Messages.Flag);
        ShowSentMessage(new ChatMsgData { messageType = MessageType.VoiceMessage, audioDuration = recorded });
    }
}
