/*
 * Keeps a list of running tweens and advances them in OnFrame until their time is up. Move and
 * FollowTarget create a tween whose UpdateAction places the object, and SimpleTweenData computes
 * the progress and sets isDone. OnFrame completes such a tween in the following frame, then lets
 * deferred tweens join the list.
 */
using System.Numerics;
using Client;

namespace SimpleTweenFramework;

/// <summary>Moves objects to a point or to another object within a given time.</summary>
public sealed class SimpleTween : SingletonPersistent<SimpleTween>
{
    private readonly List<SimpleTweenData> tweenList = [];
    private readonly List<SimpleTweenData> deferredTweens = [];
    private readonly List<SimpleTweenData> finished = [];
    /// <summary>
    /// IDs start at 1, so StopTween can ignore smaller values, such as an ID field that was never
    /// set.
    /// </summary>
    private int nextTimerId = 1;

    public SimpleTweenData Move(Transform mainTrans, Vector3 targetPos, float timeInSeconds, TweenType tweenType = TweenType.NONE)
    {
        var tween = CreateTween(TweenAction.MOVE, mainTrans, timeInSeconds, tweenType);
        tween.targetVect = targetPos;
        tween.UpdateAction = () =>
        {
            if (mainTrans.Object.IsAlive) tween.UpdatePosition(targetPos);
        };
        return tween;
    }

    public SimpleTweenData FollowTarget(
        Transform mainTrans, Transform targetTrans, float timeInSeconds, TweenType tweenType = TweenType.NONE)
    {
        var tween = CreateTween(TweenAction.FOLLOW, mainTrans, timeInSeconds, tweenType);
        tween.targetTrans = targetTrans;
        tween.UpdateAction = () =>
        {
            // The target's position is read anew in each update, while the start stays fixed. If
            // either object is gone, the movement stops, but time runs on and the completion
            // callback still runs.
            if (mainTrans.Object.IsAlive && targetTrans.Object.IsAlive) tween.UpdatePosition(targetTrans.Position);
        };
        return tween;
    }

    public int AddTween(SimpleTweenData tween, bool deferred)
    {
        (deferred ? deferredTweens : tweenList).Add(tween);
        return tween.Id;
    }

    public void AddDeferredTweens()
    {
        tweenList.AddRange(deferredTweens);
        deferredTweens.Clear();
    }

    /// <summary>
    /// Drops the tween without running its completion callback, unlike ForceFinish.
    /// </summary>
    public void StopTween(int tweenId)
    {
        if (tweenId < 1) return;
        if (tweenList.RemoveAll(tween => tween.Id == tweenId) == 0) deferredTweens.RemoveAll(tween => tween.Id == tweenId);
    }

    public bool IsTweenActive(int tweenId) =>
        tweenList.Exists(tween => tween.Id == tweenId) || deferredTweens.Exists(tween => tween.Id == tweenId);

    public int GetID() => nextTimerId++;

    public override void OnClear()
    {
        tweenList.Clear();
        deferredTweens.Clear();
    }

    protected override void OnFrame()
    {
        // Clear the list first, because it still contains the tweens that finished in the last frame.
        finished.Clear();
        for (var i = 0; i < tweenList.Count; i++)
        {
            // Finished tweens are only collected here, because removing one inside this loop would
            // shift the next tween into its index and skip it.
            if (tweenList[i].isDone) finished.Add(tweenList[i]);
            else tweenList[i].Update(World.Time.Delta);
        }
        foreach (var tween in finished)
        {
            // Remove the tween before its callback runs, so that IsTweenActive already returns
            // false there.
            tweenList.Remove(tween);
            tween.CompleteTween();
        }
        // Deferred tweens join last and therefore get their first update in the next frame.
        AddDeferredTweens();
    }

    private SimpleTweenData CreateTween(TweenAction action, Transform mainTrans, float seconds, TweenType type)
    {
        // The start position is taken now, not at the first update.
        var tween = new SimpleTweenData
        {
            tweenAction = action,
            tweenType = type,
            totalTimeInSeconds = seconds,
            mainTrans = mainTrans,
            beginVect = mainTrans.Position,
        };
        AddTween(tween, deferred: false);
        return tween;
    }
}
