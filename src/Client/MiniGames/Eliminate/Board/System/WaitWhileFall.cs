using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System;

/// <summary>Waits until all pieces that were on the board when the wait began have landed.</summary>
public sealed class WaitWhileFall : BoardWait
{
    private readonly List<Item> items = LevelManager.Instance!.field?.GetItems() ?? [];

    public override bool KeepWaiting => items.Exists(item => item.IsAlive() && item.Object.IsActiveInTree && item.falling);
}
