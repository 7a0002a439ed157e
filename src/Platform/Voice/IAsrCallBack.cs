namespace Platform;

/// <summary>Hears what a recogniser has understood, on the recogniser's threads.</summary>
public interface IAsrCallBack
{
    /// <summary>A phrase as far as it is understood.</summary>
    void OnSliceSuccess(string text);

    /// <summary>A whole phrase.</summary>
    void OnSegmentSuccess(string text);

    /// <summary>All that was said from the start to the stop, once.</summary>
    void OnSuccess(string text);
}
