namespace Platform;

/// <summary>Turns the player's speech into text on their own computer. Only one session can run at a time.</summary>
public interface IRealtimeAsr
{
    /// <summary>The number of samples per second that speech recognition needs.</summary>
    const int Rate = 16000;

    AsrState State { get; }

    /// <summary>The model to download if speech recognition doesn't have one yet.</summary>
    AsrModel Model { get; }

    /// <summary>Phrases that the player will probably say. They help speech recognition to distinguish words that sound alike.</summary>
    IReadOnlyCollection<string> Phrases { get; set; }

    /// <summary>Prepares speech recognition. The parameters come from the server's reply to the login.</summary>
    void InitAsr(string secretId, string secretKey, string token);

    /// <summary>Starts a session of speech recognition, and returns its ID.</summary>
    /// <param name="source">The source of the sound, or null for the microphone.</param>
    int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source);

    /// <summary>
    /// Ends speech recognition after the listener has received the whole text. Any source except the microphone must already have ended.
    /// </summary>
    void StopAudioRecognize();

    /// <summary>Ends speech recognition immediately. The listener receives no more text.</summary>
    void CancelAudioRecognize();

    /// <summary>Frees all resources, without waiting for speech recognition to end.</summary>
    void DestroyAsr();
}
