namespace Client;

/// <summary>The current speech recognition: what it listens to, and who receives the text.</summary>
/// <param name="isMainVoice">Whether it listens to the player in the main voice room, not in the sub room.</param>
/// <param name="localMic">Whether it listens to the microphone directly, without any voice room.</param>
internal sealed class AsrInfo(
    Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, bool isMainVoice, bool localMic)
{
    public Action<string>? ResultSlice => resultSlice;

    public Action<string>? ResultSegment => resultSegment;

    public Action<string>? ResultFinal => resultFinal;

    public bool IsMainVoice => isMainVoice;

    public bool LocalMic => localMic;

    public bool HasStart { get; set; }

    /// <summary>The player's voice from the voice room. There is a new buffer each time the recognition starts.</summary>
    public PcmDataBuffer? DatBuf { get; set; }
}
