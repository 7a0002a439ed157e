namespace Engine;

/// <summary>The machine's loudspeakers and microphone. Each calls on a thread of its own.</summary>
public interface ISoundCard
{
    /// <summary>Samples in a second, for voices as well: nothing is converted on the way.</summary>
    const int Rate = 48000;

    /// <summary>Whether anybody can hear what plays now.</summary>
    bool IsOpen { get; }

    /// <summary>Asks for the next samples, left and right in turns: each adds its own to what is there.</summary>
    event Action<Span<float>> Playing;

    /// <summary>What the microphone hears, in one channel. It is open while anybody listens.</summary>
    event Action<ReadOnlySpan<short>> Heard;
}
