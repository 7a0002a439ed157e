namespace Platform;

/// <summary>Receives text from speech recognition, which runs on its own threads.</summary>
public interface IAsrCallBack
{
    /// <summary>Receives the text of a phrase, which may still be unfinished.</summary>
    void OnSliceSuccess(string unfinishedPhrase);

    /// <summary>Receives the text of a finished phrase.</summary>
    void OnSegmentSuccess(string finishedPhrase);

    /// <summary>Receives the whole text once, after speech recognition has been stopped.</summary>
    void OnSuccess(string wholeText);
}
