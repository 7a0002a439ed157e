namespace Mellowfig.Scripts.System;

/// <summary>A condition on the match-three board that routines can wait for. It is checked once per frame.</summary>
public abstract class BoardWait
{
    public abstract bool KeepWaiting { get; }

    public Wait Wait => Wait.Until(() => !KeepWaiting);
}
