using Engine;

namespace Platform;

/// <summary>Records and plays voices with the computer's microphone and speakers.</summary>
public sealed class VoiceDevice : IVoiceDevice, IDisposable
{
    private readonly ISoundCard card;
    private readonly Dictionary<long, Queue<short>> voices = [];
    private readonly Queue<short> said = [];
    private bool isCapturing;

    public VoiceDevice(ISoundCard card)
    {
        this.card = card;
        card.Playing += PlayOn;
    }

    public void Capture(bool on)
    {
        lock (said)
        {
            if (on == isCapturing) return;
            isCapturing = on;
            said.Clear();
            if (on) card.Heard += Keep;
            else card.Heard -= Keep;
        }
    }

    public bool TryRead(short[] frame)
    {
        lock (said)
        {
            if (said.Count < frame.Length) return false;
            for (var i = 0; i < frame.Length; i++) frame[i] = said.Dequeue();
            return true;
        }
    }

    public void Play(long speaker, ReadOnlySpan<short> samples)
    {
        lock (voices)
        {
            if (!voices.TryGetValue(speaker, out var voice))
            {
                foreach (var (silent, _) in voices.Where(static voice => voice.Value.Count == 0).ToArray()) voices.Remove(silent);
                voices[speaker] = voice = [];
            }
            foreach (var sample in samples) voice.Enqueue(sample);
        }
    }

    public int Waiting(long speaker)
    {
        lock (voices) return voices.TryGetValue(speaker, out var voice) ? voice.Count : 0;
    }

    public void Dispose()
    {
        Capture(false);
        card.Playing -= PlayOn;
    }

    private void Keep(ReadOnlySpan<short> samples)
    {
        lock (said)
            foreach (var sample in samples) said.Enqueue(sample);
    }

    private void PlayOn(Span<float> into)
    {
        lock (voices)
        {
            foreach (var (_, voice) in voices)
            {
                for (var i = 0; i + 1 < into.Length && voice.TryDequeue(out var sample); i += 2)
                {
                    into[i] += sample / 32768f;
                    into[i + 1] += sample / 32768f;
                }
            }
        }
    }
}
