using Platform;

namespace Client.Tests.Wandering;

/// <summary>A simulated microphone that never delivers any sound. It shows whether the game has turned it on.</summary>
internal sealed class SilentMicrophone : IVoiceDevice
{
    public bool IsOpen { get; private set; }

    public void SetMicrophone(bool isOn) => IsOpen = isOn;

    public bool TryReadRecordedFrame(short[] frame) => false;

    public void Play(long speakerId, ReadOnlySpan<short> samples) { }

    public int CountWaitingSamples(long speakerId) => 0;
}
