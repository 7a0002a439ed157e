namespace Mellowfig.Scripts.System;

/// <summary>Lets the board take one breath.</summary>
public sealed class WaitForSecCustom : BoardWait
{
    public override bool KeepWaiting => false;
}
