using System.Numerics;
using Client;

namespace SimpleTweenFramework;

/// <summary>An object's movement over a given time, controlled by SimpleTween.</summary>
public sealed class SimpleTweenData
{
    public int Id = SimpleTween.Instance.GetID();
    public TweenAction tweenAction;
    public TweenType tweenType;
    public float totalTimeInSeconds;
    public float passedTime;
    public float timeRatio;
    public float ratio;
    public bool isDone;
    public Action? UpdateAction;
    public Action? OnCompleteAction;
    public Transform mainTrans = null!;
    public Vector3 beginVect;
    public Transform? targetTrans;
    public Vector3 targetVect;

    public static float FixedRatio(TweenType tweenType, float timeRatio) => Easing.GetDistanceShare(tweenType, timeRatio);

    /// <summary>Stops the movement at its current position. The completion callback runs in the next update.</summary>
    public void ForceFinish() => isDone = true;

    public bool IsDone() => isDone;

    public void SetOnComplete(Action completeAct) => OnCompleteAction = completeAct;

    public void CompleteTween() => OnCompleteAction?.Invoke();

    internal void Update(float deltaSeconds)
    {
        passedTime += deltaSeconds;
        timeRatio = totalTimeInSeconds > 0 ? Math.Clamp(passedTime / totalTimeInSeconds, 0, 1) : 1;
        ratio = FixedRatio(tweenType, timeRatio);
        UpdateAction?.Invoke();
        if (passedTime >= totalTimeInSeconds) isDone = true;
    }

    /// <summary>Places the object between its start and the target, according to the elapsed time.</summary>
    internal void UpdatePosition(Vector3 target) => mainTrans.Position = Maths.Lerp(beginVect, target, ratio);
}
