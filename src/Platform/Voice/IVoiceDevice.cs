using Engine;

namespace Platform;

/// <summary>
/// Microphone and loudspeaker of a player: one channel, a fiftieth of a second at a time. Any
/// thread may use it.
/// </summary>
public interface IVoiceDevice
{
    const int Rate = ISoundCard.Rate;

    /// <summary>The samples of one frame.</summary>
    const int FrameLength = Rate / 50;

    /// <summary>Opens the microphone, or closes it.</summary>
    void Capture(bool on);

    /// <summary>Fills a frame with what was said since the last one; false while there is none yet.</summary>
    bool TryRead(short[] frame);

    /// <summary>Plays what somebody says, after what they said before.</summary>
    void Play(long speaker, ReadOnlySpan<short> samples);

    /// <summary>How many samples of somebody's are still to be played.</summary>
    int Waiting(long speaker);
}
