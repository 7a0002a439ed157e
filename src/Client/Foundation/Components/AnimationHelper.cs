namespace Client;

/// <summary>Runs callbacks when an animation reaches a certain step or its end. Animation clips call OnPlayStep and OnPlayOver.</summary>
public sealed class AnimationHelper : Component
{
    [NotASetting]
    public int playCount;

    [NotASetting]
    public Action<int>? overCallback;

    [NotASetting]
    public Action<int>? stepCallback;

    public void SetOverCallback(Action<int> onAnimationEnd) => overCallback = onAnimationEnd;

    public void SetStepCallback(Action<int> onAnimationStep) => stepCallback = onAnimationStep;

    public void OnPlayOver()
    {
        playCount++;
        overCallback?.Invoke(playCount);
    }

    public void OnPlayStep(int step) => stepCallback?.Invoke(step);
}
