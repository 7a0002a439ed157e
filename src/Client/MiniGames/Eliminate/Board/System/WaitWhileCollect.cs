using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.System;

/// <summary>Waits for the block animations that must finish before the move can go on.</summary>
public sealed class WaitWhileCollect : BoardWait
{
    private readonly List<AnimateItems> items = LevelManager.Instance!.animateItems.FindAll(item => item.target);

    public override bool KeepWaiting => items.Exists(item => item.IsAlive());
}
