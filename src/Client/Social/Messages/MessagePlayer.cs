using System.Collections;
using DefProto;
using Platform;

namespace Client;

/// <summary>Plays one voice message, once. Without a loudspeaker it takes its time all the same.</summary>
public sealed class MessagePlayer : Component
{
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
        var at = 0;
        for (var played = 0; TryPlay(codec, note, ref at); played++)
            while (World.Time.RealNow - began < played * VoiceNote.PacketMilliseconds / 1000.0) yield return null;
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
