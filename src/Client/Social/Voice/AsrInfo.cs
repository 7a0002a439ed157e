namespace Client;

/// <summary>The recognition that the player's speech goes to.</summary>
/// <param name="isMainVoice">Listens to what is said in the main voice room, not in the sub room.</param>
/// <param name="localMic">Listens to the microphone itself, in no room.</param>
internal sealed class AsrInfo(
    Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, bool isMainVoice, bool localMic)
{
    public Action<string>? ResultSlice => resultSlice;

    public Action<string>? ResultSegment => resultSegment;

    public Action<string>? ResultFinal => resultFinal;

    public bool IsMainVoice => isMainVoice;

    public bool LocalMic => localMic;

    public bool HasStart { get; set; }

    /// <summary>What is said in the room, from one start to its stop.</summary>
    public PcmDataBuffer? DatBuf { get; set; }
}
