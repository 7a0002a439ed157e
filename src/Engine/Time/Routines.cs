using System.Collections;

namespace Engine;

/// <summary>Runs the routines of a world, and continues each one as soon as it has finished waiting.</summary>
public sealed class Routines(GameClock clock, Log log)
{
    private readonly List<Routine> frames = [];
    private readonly List<Routine> steps = [];
    private readonly List<Routine> ends = [];
    private readonly List<Routine> due = [];

    /// <summary>
    /// Starts a routine that stops when its owner is deactivated or destroyed. The first part of the routine runs immediately.
    /// </summary>
    public Routine Start(IEnumerator routine, SceneObject owner)
    {
        var started = new Routine(routine, owner);
        if (owner.IsActiveInTree) Resume(started);
        else started.Stop();
        return started;
    }

    /// <summary>Stops all routines of an object.</summary>
    public void StopAll(SceneObject owner)
    {
        Stop(frames);
        Stop(steps);
        Stop(ends);
        Stop(due);

        void Stop(List<Routine> routines)
        {
            for (var i = 0; i < routines.Count; i++)
                if (routines[i].Owner == owner) routines[i].Stop();
        }
    }

    internal void RunFrameRoutines() => Run(frames);

    internal void RunPhysicsStepRoutines() => Run(steps);

    internal void RunEndOfFrameRoutines() => Run(ends);

    private void Run(List<Routine> routines)
    {
        if (routines.Count == 0) return;
        // Loop over a copy of the list, because Resume adds unfinished routines to the original again.
        due.AddRange(routines);
        routines.Clear();
        for (var i = 0; i < due.Count; i++)
        {
            var routine = due[i];
            if (routine.IsDone) continue;
            if (routine.Waiting is { } wait && !HasFinishedWaiting(wait, routine)) routines.Add(routine);
            else Resume(routine);
        }
        due.Clear();
    }

    private bool HasFinishedWaiting(Wait wait, Routine routine)
    {
        try
        {
            return wait.IsOver(clock);
        }
        catch (Exception failure)
        {
            log.Exception(failure, routine.Owner);
            routine.Stop();
            return false;
        }
    }

    private void Resume(Routine routine)
    {
        try
        {
            if (!routine.Steps.MoveNext())
            {
                routine.Stop();
                return;
            }
        }
        catch (Exception failure)
        {
            log.Exception(failure, routine.Owner);
            routine.Stop();
            return;
        }
        if (routine.IsDone) return;
        routine.Waiting = routine.Steps.Current as Wait;
        routine.Waiting?.Begin(clock);
        if (routine.Waiting == Wait.EndOfFrame) ends.Add(routine);
        else if (routine.Waiting == Wait.Step) steps.Add(routine);
        else frames.Add(routine);
    }
}
