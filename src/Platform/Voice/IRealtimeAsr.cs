namespace Platform;

/// <summary>
/// Turns the player's speech into text, on their own machine. It works and calls back on threads of its own. One recognition
/// runs at a time.
/// </summary>
public interface IRealtimeAsr
{
    /// <summary>Samples in a second of the sound that it takes.</summary>
    const int Rate = 16000;

    AsrState State { get; }

    /// <summary>What to fetch while it has no model.</summary>
    AsrModel Model { get; }

    /// <summary>What the next recognition is to listen for: it tells apart words that sound alike.</summary>
    IReadOnlyCollection<string> Phrases { get; set; }

    /// <summary>Gets ready, with the credentials of the login for those that need any.</summary>
    void InitAsr(string secretId, string secretKey, string token);

    /// <param name="source">The sound; none for the microphone.</param>
    /// <returns>The number of the recognition.</returns>
    int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source);

    /// <summary>Ends the recognition, whose source must have ended, and returns when its listener knows the whole text.</summary>
    void StopAudioRecognize();

    /// <summary>Ends the recognition at once; its listener hears nothing more.</summary>
    void CancelAudioRecognize();

    /// <summary>Lets go of all it holds, without waiting.</summary>
    void DestroyAsr();
}
