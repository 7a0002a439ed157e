using Platform;

namespace Client;

/// <summary>Passes recognised speech to listeners. Errors in a listener are only logged, so that the recognition continues.</summary>
public sealed class AsrCallBack(Action<string>? resultSlice, Action<string>? resultSegment, Action<string>? resultFinal) : IAsrCallBack
{
    public void OnSliceSuccess(string text) => NotifyListener(resultSlice, text);

    public void OnSegmentSuccess(string text) => NotifyListener(resultSegment, text);

    public void OnSuccess(string text) => NotifyListener(resultFinal, text);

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
