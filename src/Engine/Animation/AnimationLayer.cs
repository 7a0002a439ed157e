namespace Engine;

/// <summary>The current state of one layer of an animator, and the playback position in the state's clip.</summary>
internal sealed class AnimationLayer(AnimationController.LayerPlan plan)
{
    public AnimationController.LayerPlan Plan => plan;

    public AnimationController.StatePlan? State { get; private set; } = plan.States is [var first, ..] ? first : null;

    /// <summary>The playback position in the clip, in seconds.</summary>
    public float Time { get; private set; }

    /// <summary>How many times a looping clip has played to its end.</summary>
    public int CompletedLoops { get; private set; }

    /// <summary>The index of the clip's next method call.</summary>
    public int NextCallIndex { get; set; }

    /// <summary>How many times the clip has played, such as 2.5 in the middle of its third loop.</summary>
    public float Progress => State?.Clip is { } clip ? CompletedLoops + Time / clip.Length : 0;

    /// <summary>Whether a looping clip has reached its end and must start again.</summary>
    public bool IsLoopOver => State?.Clip is { Loops: true } clip && Time >= clip.Length;

    public void EnterState(AnimationController.StatePlan state, float startProgress)
    {
        State = state;
        CompletedLoops = 0;
        Time = 0;
        NextCallIndex = 0;
        if (state.Clip is not { } clip) return;
        // Start at the beginning if the value is negative or not a number.
        if (startProgress > 0) Time = (clip.Loops ? startProgress % 1 : MathF.Min(startProgress, 1)) * clip.Length;
        // Skip the method calls before the starting point.
        while (NextCallIndex < clip.Calls.Length && clip.Calls[NextCallIndex].Time < Time) NextCallIndex++;
    }

    /// <summary>
    /// Advances the clip, but not beyond its end. Returns the number of seconds left over, or 0 if the clip is still playing.
    /// </summary>
    public float AdvanceAndGetUnusedTime(float deltaSeconds)
    {
        if (State is not { Clip: { } clip, Speed: var speed }) return 0;
        Time += deltaSeconds * speed;
        if (Time <= clip.Length) return 0;
        var left = (Time - clip.Length) / speed;
        Time = clip.Length;
        return left;
    }

    public void StartNextLoop()
    {
        CompletedLoops++;
        Time = 0;
        NextCallIndex = 0;
    }
}
