namespace Client;

/// <summary>Starts and stops the speech recognition.</summary>
public interface IAsrBridge
{
    void Clear();

    void Init(string secretId, string secretKey, string token, long expiredTime);

    /// <param name="audioDataBuf">The sound to recognise, or null to listen to the microphone directly.</param>
    /// <param name="dropsWaitingRequests">Whether to drop earlier requests that are still waiting.</param>
    void RequestStart(
        Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, PcmDataBuffer? audioDataBuf,
        bool isLocalAsr, bool dropsWaitingRequests);

    void RequestStop(bool dropsWaitingRequests);
}
