using System.Collections;
using DefProto;
using Platform;

namespace Client;

/// <summary>Plays a voice message once. Without an audio output, it only waits as long as the message lasts.</summary>
public sealed class MessagePlayer : Component
{
    /// <summary>Seconds of sound that are sent to the audio output in advance, so that a slow frame causes no gap.</summary>
    private const double Ahead = 0.2;

    private Action<string>? completed;
    private long voice;

    public string Uri { get; private set; } = "";

    /// <param name="voice">The id of the message in the audio output. It must not be the uid of a player, because these ids belong to live
    /// voices.</param>
    public void Init(string uri, long voice) => (Uri, this.voice) = (uri, voice);

    public void Start() => MessageMedia.Load(Uri, note =>
    {
        if (IsAlive) StartRoutine(Play(note));
    });

    /// <param name="action">Receives the message's address when it has ended, or if it can't be played.</param>
    public void SetListenComple(Action<string> action) => completed += action;

    private IEnumerator Play(byte[] note)
    {
        var codec = new VoiceCodec();
        var began = World.Time.RealNow;
        var (at, length) = (0, 0.0);
        while (TryPlay(codec, note, ref at))
        {
            length += VoiceNote.PacketMilliseconds / 1000.0;
            while (World.Time.RealNow - began < length - Ahead) yield return null;
        }
        while (World.Time.RealNow - began < length) yield return null;
        completed?.Invoke(Uri);
        MediaPlayer.Instance.ClearPlayer(this);
    }

    private bool TryPlay(VoiceCodec codec, byte[] note, ref int at)
    {
        ReadOnlySpan<byte> rest = note.AsSpan(at);
        if (!VoiceNote.TryTake(ref rest, out var packet)) return false;
        at = note.Length - rest.Length;
        ClientSettings.Current.Voice?.Play(voice, codec.Decode(voice, packet));
        return true;
    }
}
