namespace Engine;

/// <summary>Tracks which state an animator's layer is in, and how much of the state's clip has played.</summary>
internal sealed class AnimationLayer(AnimationController.LayerPlan plan)
{
    public AnimationController.LayerPlan Plan => plan;

    public AnimationController.StatePlan? State { get; private set; } = plan.States is [var first, ..] ? first : null;

    /// <summary>The playback position in the clip, in seconds.</summary>
    public float Time { get; private set; }

    /// <summary>How many times a looping clip has played to its end.</summary>
    public int Passes { get; private set; }

    /// <summary>The index of the clip's next method call.</summary>
    public int NextCall { get; set; }

    /// <summary>
    /// How often the clip has played, such as 2.5 in the middle of its third loop. It stays at 1 after a clip that doesn't loop.
    /// </summary>
    public float Share => State?.Clip is { } clip ? Passes + Time / clip.Length : 0;

    /// <summary>Whether a looping clip has reached its end and must start again.</summary>
    public bool IsPassOver => State?.Clip is { Loops: true } clip && Time >= clip.Length;

    public void Enter(AnimationController.StatePlan state, float share)
    {
        State = state;
        Passes = 0;
        Time = 0;
        NextCall = 0;
        if (state.Clip is not { } clip) return;
        // Start at the beginning if the value is negative or not a number.
        if (share > 0) Time = (clip.Loops ? share % 1 : MathF.Min(share, 1)) * clip.Length;
        // Skip the method calls before the starting point.
        while (NextCall < clip.Calls.Length && clip.Calls[NextCall].Time < Time) NextCall++;
    }

    /// <summary>Plays the clip for some time, but not beyond its end.</summary>
    /// <returns>The seconds that are left over when the clip ends.</returns>
    public float Advance(float delta)
    {
        if (State is not { Clip: { } clip, Speed: var speed }) return 0;
        Time += delta * speed;
        if (Time <= clip.Length) return 0;
        var left = (Time - clip.Length) / speed;
        Time = clip.Length;
        return left;
    }

    public void BeginPass()
    {
        Passes++;
        Time = 0;
        NextCall = 0;
    }
}
