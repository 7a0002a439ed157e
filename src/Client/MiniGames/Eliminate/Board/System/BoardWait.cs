namespace Mellowfig.Scripts.System;

/// <summary>Something on the board that routines wait for; asked once a frame.</summary>
public abstract class BoardWait
{
    public abstract bool KeepWaiting { get; }

    public Wait Wait => Wait.Until(() => !KeepWaiting);
}
