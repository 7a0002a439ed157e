using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System;

/// <summary>Has pieces destroyed, group by group, until the first group is gone.</summary>
public sealed class WaitWhileDestroyPipeline : BoardWait
{
    private bool currentDestroyFinished;

    public WaitWhileDestroyPipeline(IReadOnlyCollection<Item> items, Delays delays)
    {
        // Nothing to wait for.
        currentDestroyFinished = items.Count == 0;
        foreach (var group in items.GroupBy(item => item.CombineId).ToList())
            DestroyingPipeline.Instance!.DestroyItems([.. group], delays, () => currentDestroyFinished = true);
    }

    public override bool KeepWaiting => !currentDestroyFinished;
}
