namespace Client;

/// <summary>The way to whatever understands speech.</summary>
public interface IAsrBridge
{
    void Clear();

    void Init(string secretId, string secretKey, string token, long expiredTime);

    /// <param name="audioDataBuf">The sound; none for the microphone itself.</param>
    /// <param name="clearRequest">Forget what was asked before and has not begun.</param>
    void RequestStart(
        Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal, PcmDataBuffer? audioDataBuf,
        bool isLocalAsr, bool clearRequest);

    void RequestStop(bool clearRequest);
}
