using System.Collections;

namespace Engine;

/// <summary>A sequence of steps that runs over several frames. Another routine can wait until it ends.</summary>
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

    /// <summary>Ends the routine immediately, without running its remaining steps.</summary>
    public void Stop()
    {
        if (IsDone) return;
        IsDone = true;
        (Steps as IDisposable)?.Dispose();
    }

    internal override bool IsOver(GameClock clock) => IsDone;
}
