/*
 * Passes single-channel samples between a sound card's events and callers through queues, one for
 * the microphone and one per speaker. The card's events fill the microphone queue and drain the
 * speakers' queues, while callers do the opposite. Recording and playback have separate locks, so
 * neither waits for the other.
 */
using Engine;

namespace Platform;

/// <summary>Records and plays voices with the computer's microphone and speakers.</summary>
public sealed class VoiceDevice : IVoiceDevice, IDisposable
{
    private readonly ISoundCard card;
    private readonly Dictionary<long, Queue<short>> waitingVoices = [];
    private readonly Queue<short> recorded = [];
    private bool isCapturing;

    public VoiceDevice(ISoundCard card)
    {
        this.card = card;
        card.SamplesNeeded += MixVoicesInto;
    }

    public void SetMicrophone(bool isOn)
    {
        lock (recorded)
        {
            // Without this check, a repeated call would subscribe twice and record each sample
            // twice.
            if (isOn == isCapturing) return;
            isCapturing = isOn;
            recorded.Clear();
            if (isOn) card.MicrophoneHeard += AddRecordedSamples;
            else card.MicrophoneHeard -= AddRecordedSamples;
        }
    }

    public bool TryReadRecordedFrame(short[] frame)
    {
        lock (recorded)
        {
            // An incomplete frame stays queued, and the caller's array stays unchanged.
            if (recorded.Count < frame.Length) return false;
            for (var i = 0; i < frame.Length; i++) frame[i] = recorded.Dequeue();
            return true;
        }
    }

    public void Play(long speakerId, ReadOnlySpan<short> samples)
    {
        lock (waitingVoices)
        {
            if (!waitingVoices.TryGetValue(speakerId, out var voice))
            {
                // Drained queues are removed only when a speaker without a queue arrives, so past
                // speakers don't pile up. Their count is 0 either way.
                foreach (var (silent, _) in waitingVoices.Where(static voice => voice.Value.Count == 0).ToArray())
                    waitingVoices.Remove(silent);
                waitingVoices[speakerId] = voice = [];
            }
            foreach (var sample in samples) voice.Enqueue(sample);
        }
    }

    public int CountWaitingSamples(long speakerId)
    {
        lock (waitingVoices) return waitingVoices.TryGetValue(speakerId, out var voice) ? voice.Count : 0;
    }

    public void Dispose()
    {
        SetMicrophone(false);
        card.SamplesNeeded -= MixVoicesInto;
    }

    private void AddRecordedSamples(ReadOnlySpan<short> samples)
    {
        lock (recorded)
            foreach (var sample in samples) recorded.Enqueue(sample);
    }

    private void MixVoicesInto(Span<float> output)
    {
        lock (waitingVoices)
        {
            foreach (var (_, voice) in waitingVoices)
            {
                // Each sample fills two neighbouring floats, so 960 floats take up to 480 samples
                // per voice. A voice that runs out adds nothing more.
                for (var i = 0; i + 1 < output.Length && voice.TryDequeue(out var sample); i += 2)
                {
                    // Adding lets voices overlap. The division turns -32768 into -1.
                    output[i] += sample / 32768f;
                    output[i + 1] += sample / 32768f;
                }
            }
        }
    }
}
