using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.System;

/// <summary>Until what flies to its target has arrived.</summary>
public sealed class WaitWhileCollect : BoardWait
{
    private readonly List<AnimateItems> items = LevelManager.Instance!.animateItems.FindAll(item => item.target);

    public override bool KeepWaiting => items.Exists(item => item.IsAlive());
}
