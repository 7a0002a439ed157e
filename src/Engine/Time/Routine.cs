using System.Collections;

namespace Engine;

/// <summary>A running sequence of steps: the handle to stop it, and something that another routine can wait for.</summary>
public sealed class Routine : Wait
{
    internal Routine(IEnumerator steps, SceneObject owner)
    {
        Steps = steps;
        Owner = owner;
    }

    public bool IsDone { get; private set; }

    internal IEnumerator Steps { get; }

    internal SceneObject Owner { get; }

    internal Wait? Waiting { get; set; }

    /// <summary>Ends the routine at once; its remaining steps never run.</summary>
    public void Stop()
    {
        if (IsDone) return;
        IsDone = true;
        (Steps as IDisposable)?.Dispose();
    }

    internal override bool IsOver(GameClock clock) => IsDone;
}
