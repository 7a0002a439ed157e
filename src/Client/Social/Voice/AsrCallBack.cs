using Platform;

namespace Client;

/// <summary>Passes recognised speech to listeners. Errors in a listener are only logged, so that the recognition continues.</summary>
public sealed class AsrCallBack(Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal) : IAsrCallBack
{
    public void OnSliceSuccess(string unfinishedPhrase) => NotifyListener(resultSlice, unfinishedPhrase);

    public void OnSegmentSuccess(string finishedPhrase) => NotifyListener(resultSegment, finishedPhrase);

    public void OnSuccess(string wholeText) => NotifyListener(resultFinal, wholeText);

    private static void NotifyListener(Action<string>? listener, string text)
    {
        try
        {
            listener?.Invoke(text);
        }
        catch (Exception failure)
        {
            LogUtil.LogError(failure.ToString());
        }
    }
}
