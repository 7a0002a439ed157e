namespace Platform;

/// <summary>Receives text from the speech recognition, on the recognition's own threads.</summary>
public interface IAsrCallBack
{
    /// <summary>Receives the text of an unfinished phrase.</summary>
    void OnSliceSuccess(string text);

    /// <summary>Receives the text of a finished phrase.</summary>
    void OnSegmentSuccess(string text);

    /// <summary>Receives the whole text once, after the recognition has been stopped.</summary>
    void OnSuccess(string text);
}
