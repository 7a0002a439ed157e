using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System;

/// <summary>Waits until no piece is being destroyed. If this takes more than a second, the destruction is restarted.</summary>
public sealed class WaitWhileDestroying : BoardWait
{
    private const float Longest = 1;

    private readonly double startTime = World.Current.Time.Now;
    private readonly List<Item> items = LevelManager.Instance!.field?.GetItems() ?? [];

    public override bool KeepWaiting
    {
        get
        {
            items.RemoveAll(item => !item.IsAlive() || !item.Object.IsActiveInTree);
            if (World.Current.Time.Now - startTime > Longest)
            {
                foreach (var item in items.FindAll(item => item.destroying))
                {
                    item.StopDestroy();
                    item.DestroyItem();
                }
            }
            return items.Exists(item => item.destroying);
        }
    }
}
