namespace Engine;

/// <summary>Where an animator stands in the states of one layer.</summary>
internal sealed class AnimationLayer(AnimationController.LayerPlan plan)
{
    public AnimationController.LayerPlan Plan => plan;

    public AnimationController.StatePlan? State { get; private set; } = plan.States is [var first, ..] ? first : null;

    /// <summary>Seconds of the clip that have played in this pass.</summary>
    public float Time { get; private set; }

    /// <summary>Whole passes that have ended.</summary>
    public int Passes { get; private set; }

    /// <summary>The event that comes next in this pass.</summary>
    public int NextCall { get; set; }

    /// <summary>Passes and the share of the running one; stays at 1 at the end of a clip that does not loop.</summary>
    public float Share => State?.Clip is { } clip ? Passes + Time / clip.Length : 0;

    /// <summary>Whether a pass has ended that another one follows.</summary>
    public bool IsPassOver => State?.Clip is { Loops: true } clip && Time >= clip.Length;

    public void Enter(AnimationController.StatePlan state, float share)
    {
        State = state;
        Passes = 0;
        Time = 0;
        NextCall = 0;
        if (state.Clip is not { } clip) return;
        // Whatever is no share is the start.
        if (share > 0) Time = (clip.Loops ? share % 1 : MathF.Min(share, 1)) * clip.Length;
        // Events before the point of entry belong to the part that is left out.
        while (NextCall < clip.Calls.Length && clip.Calls[NextCall].Time < Time) NextCall++;
    }

    /// <summary>Lets time pass, up to the end of the pass at the most.</summary>
    /// <returns>The time that is left when the pass ends.</returns>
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
