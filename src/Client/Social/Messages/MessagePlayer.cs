using System.Collections;
using DefProto;
using Platform;

namespace Client;

/// <summary>Plays one voice message, once. Without a loudspeaker it takes its time all the same.</summary>
public sealed class MessagePlayer : Component
{
    /// <summary>So many seconds lie ready in the loudspeaker: a slow frame is not heard.</summary>
    private const double Ahead = 0.2;

    private Action<string>? completed;
    private long voice;

    public string Uri { get; private set; } = "";

    /// <param name="voice">Under which number the loudspeaker knows it; no player's uid.</param>
    public void Init(string uri, long voice) => (Uri, this.voice) = (uri, voice);

    public void Start() => MessageMedia.Load(Uri, note =>
    {
        if (IsAlive) StartRoutine(Play(note));
    });

    /// <param name="action">Hears the address when it has been played, or can't be.</param>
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
