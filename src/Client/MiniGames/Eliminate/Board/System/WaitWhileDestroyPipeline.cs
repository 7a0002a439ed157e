using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System;

/// <summary>Queues groups of pieces for removal, and waits until the first group has been removed.</summary>
public sealed class WaitWhileDestroyPipeline : BoardWait
{
    private bool currentDestroyFinished;

    public WaitWhileDestroyPipeline(IReadOnlyCollection<Item> items, Delays delays)
    {
        currentDestroyFinished = items.Count == 0;
        foreach (var group in items.GroupBy(item => item.CombineId).ToList())
            DestroyingPipeline.Instance!.DestroyItems([.. group], delays, () => currentDestroyFinished = true);
    }

    public override bool KeepWaiting => !currentDestroyFinished;
}
