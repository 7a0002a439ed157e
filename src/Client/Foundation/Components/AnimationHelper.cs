namespace Client;

/// <summary>Tells code how far an effect's animation has come; its clips call the two methods.</summary>
public sealed class AnimationHelper : Component
{
    [NotASetting]
    public int playCount;

    [NotASetting]
    public Action<int>? overCallback;

    [NotASetting]
    public Action<int>? stepCallback;

    public void SetOverCallback(Action<int> action) => overCallback = action;

    public void SetStepCallback(Action<int> action) => stepCallback = action;

    public void OnPlayOver()
    {
        playCount++;
        overCallback?.Invoke(playCount);
    }

    public void OnPlayStep(int step) => stepCallback?.Invoke(step);
}
