namespace Engine;

/// <summary>The machine's speakers and microphone. Events are raised on separate threads.</summary>
public interface ISoundCard
{
    /// <summary>Samples per second. Voices use the same rate, so that they don't have to be converted.</summary>
    const int Rate = 48000;

    /// <summary>Whether the speakers can play sound.</summary>
    bool IsOpen { get; }

    /// <summary>Raised when the speakers need more samples. Each subscriber adds its own sound. Left and right samples alternate.</summary>
    event Action<Span<float>> SamplesNeeded;

    /// <summary>Raised with new mono samples from the microphone. The microphone is only on while this event has subscribers.</summary>
    event Action<ReadOnlySpan<short>> MicrophoneHeard;
}
