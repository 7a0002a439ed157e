using Engine;

namespace Platform;

/// <summary>Records the player's voice, and plays the voices of others. It can be used from any thread.</summary>
public interface IVoiceDevice
{
    const int Rate = ISoundCard.Rate;

    /// <summary>The number of samples in a frame, which lasts a fiftieth of a second.</summary>
    const int FrameLength = Rate / 50;

    void SetMicrophone(bool isOn);

    /// <summary>Fills a frame with the next recorded samples. Returns false if there aren't enough samples yet.</summary>
    bool TryReadRecordedFrame(short[] frame);

    /// <summary>Plays the next part of a player's voice, after the parts that are still waiting.</summary>
    void Play(long speakerId, ReadOnlySpan<short> samples);

    /// <summary>Returns how many samples of a player's voice are still waiting to be played.</summary>
    int CountWaitingSamples(long speakerId);
}
