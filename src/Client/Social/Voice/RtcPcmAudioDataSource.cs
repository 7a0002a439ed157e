using Platform;

namespace Client;

/// <summary>Provides the player's voice from a voice room to the speech recognition.</summary>
public sealed class RtcPcmAudioDataSource(PcmDataBuffer rtcPcmToAsr) : IPcmAudioDataSource
{
    public short[]? Read() => rtcPcmToAsr.read();
}
