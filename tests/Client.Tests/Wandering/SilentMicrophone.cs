using Platform;

namespace Client.Tests.Wandering;

/// <summary>A simulated microphone that never delivers any sound. It shows whether the game has turned it on.</summary>
internal sealed class SilentMicrophone : IVoiceDevice
{
    public bool IsOpen { get; private set; }

    public void SetMicrophone(bool isOn) => IsOpen = isOn;

    public bool TryRead(short[] frame) => false;

    public void Play(long speaker, ReadOnlySpan<short> samples) { }

    public int CountWaitingSamples(long speaker) => 0;
}
