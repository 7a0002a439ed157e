using Platform;

namespace Client;

/// <summary>What the user says in a voice room, as a recogniser reads it.</summary>
public sealed class RtcPcmAudioDataSource(PcmDataBuffer rtcPcmToAsr) : IPcmAudioDataSource
{
    public short[]? Read() => rtcPcmToAsr.read();
}
