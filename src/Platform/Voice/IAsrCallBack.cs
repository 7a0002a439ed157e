namespace Platform;

/// <summary>Receives text from the speech recognition, on the recognition's own threads.</summary>
public interface IAsrCallBack
{
    /// <summary>Receives the text of an unfinished phrase.</summary>
    void OnSliceSuccess(string unfinishedPhrase);

    /// <summary>Receives the text of a finished phrase.</summary>
    void OnSegmentSuccess(string finishedPhrase);

    /// <summary>Receives the whole text once, after the recognition has been stopped.</summary>
    void OnSuccess(string wholeText);
}
