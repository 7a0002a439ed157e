namespace Platform;

/// <summary>Turns the player's speech into text on their own computer. Only one recognition can run at a time.</summary>
public interface IRealtimeAsr
{
    /// <summary>The number of samples per second that the speech recognition needs.</summary>
    const int Rate = 16000;

    AsrState State { get; }

    /// <summary>The model to download while the speech recognition has none.</summary>
    AsrModel Model { get; }

    /// <summary>Phrases that the player will probably say. They help the next recognition to tell apart words that sound alike.</summary>
    IReadOnlyCollection<string> Phrases { get; set; }

    /// <summary>Prepares the speech recognition. The parameters come from the server's reply to the login.</summary>
    void InitAsr(string secretId, string secretKey, string token);

    /// <param name="source">The source of the sound, or null for the microphone.</param>
    /// <returns>The recognition's ID.</returns>
    int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source);

    /// <summary>Ends the recognition after the listener has received the whole text. The sound must already have ended.</summary>
    void StopAudioRecognize();

    /// <summary>Ends the recognition at once. The listener receives no more text.</summary>
    void CancelAudioRecognize();

    /// <summary>Frees all resources, without waiting for the recognition to end.</summary>
    void DestroyAsr();
}
