using System.Runtime.InteropServices;
using Platform;

namespace Client;

/// <summary>Takes what the user says in a voice room for a recogniser, frame by frame on the thread that reads the microphone.</summary>
public sealed class RTCAudioFrameCallback(PcmDataBuffer rtcPcmToAsr)
{
    private readonly SpeechSampler sampler = new();

    public void onCapturedRawAudioFrame(short[] frame) => rtcPcmToAsr.write(MemoryMarshal.AsBytes(sampler.Take(frame)));
}
