using System.Runtime.InteropServices;
using Platform;

namespace Client;

/// <summary>Passes the player's voice from a voice room to the speech recognition. It runs on the microphone's thread.</summary>
public sealed class RTCAudioFrameCallback(PcmDataBuffer rtcPcmToAsr)
{
    private readonly SpeechResampler sampler = new();

    public void onCapturedRawAudioFrame(short[] frame) => rtcPcmToAsr.write(MemoryMarshal.AsBytes(sampler.Resample(frame)));
}
