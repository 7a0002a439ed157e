namespace Client;

/// <summary>A request for speech recognition: where the sound comes from, and who receives the text.</summary>
/// <param name="isMainVoice">True for the main voice room, false for the sub room, which is for broadcasts.</param>
/// <param name="localMic">Whether to listen to the microphone directly, without any voice room.</param>
internal sealed class AsrInfo(
    Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, bool isMainVoice, bool localMic)
{
    public Action<string>? ResultSlice => resultSlice;

    public Action<string>? ResultSegment => resultSegment;

    public Action<string>? ResultFinal => resultFinal;

    public bool IsMainVoice => isMainVoice;

    public bool LocalMic => localMic;

    public bool HasStart { get; set; }

    /// <summary>The player's own voice from the voice room, which is waiting to be recognised.</summary>
    public PcmDataBuffer? DatBuf { get; set; }
}
