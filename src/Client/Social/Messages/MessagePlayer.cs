using System.Collections;
using DefProto;
using Platform;

namespace Client;

/// <summary>Plays a voice message once. Without an audio output, it only waits as long as the message lasts.</summary>
public sealed class MessagePlayer : Component
{
    /// <summary>Seconds of sound that are sent to the audio output in advance, so that a slow frame causes no gap.</summary>
    private const double BufferTime = 0.2;

    private Action<string>? completed;
    private long voice;

    public string Uri { get; private set; } = "";

    /// <param name="voiceId">The id of the message in the audio output. It is negative, because positive ids are the uids of players.</param>
    public void Init(string uri, long voiceId) => (Uri, this.voice) = (uri, voiceId);

    public void Start() => MessageMedia.LoadFromPark(Uri, note =>
    {
        if (IsAlive) StartRoutine(Play(note));
    });

    /// <param name="onCompleted">Receives the message's address when it has ended, or if it can't be played.</param>
    public void AddCompletedListener(Action<string> onCompleted) => completed += onCompleted;

    private IEnumerator Play(byte[] recording)
    {
        var codec = new VoiceCodec();
        var began = World.Time.RealNow;
        var (position, length) = (0, 0.0);
        while (TryPlayPacket(codec, recording, ref position))
        {
            length += VoiceNote.PacketMilliseconds / 1000.0;
            while (World.Time.RealNow - began < length - BufferTime) yield return null;
        }
        while (World.Time.RealNow - began < length) yield return null;
        completed?.Invoke(Uri);
        MediaPlayer.Instance.ClearPlayer(this);
    }

    private bool TryPlayPacket(VoiceCodec codec, byte[] recording, ref int position)
    {
        ReadOnlySpan<byte> rest = recording.AsSpan(position);
        if (!VoiceNote.TryTakePacket(ref rest, out var packet)) return false;
        position = recording.Length - rest.Length;
        ClientSettings.Current.Voice?.Play(voice, codec.Decode(voice, packet));
        return true;
    }
}
