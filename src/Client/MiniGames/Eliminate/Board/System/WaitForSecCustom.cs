namespace Mellowfig.Scripts.System;

/// <summary>Waits until the next frame.</summary>
public sealed class WaitForSecCustom : BoardWait
{
    public override bool KeepWaiting => false;
}
