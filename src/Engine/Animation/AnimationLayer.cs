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

    public float FadeLeft { get; set; }

    public float FadeLength { get; private set; }

    /// <summary>Passes and the share of the running one; stays at 1 at the end of a clip that does not loop.</summary>
    public float Share => State?.Clip is { } clip ? Passes + Time / clip.Length : 0;

    public bool Enter(int number, float share, float fade)
    {
        if (plan.States.Find(state => state.Number == number) is not { } state) return false;
        Enter(state, share, fade);
        return true;
    }

    public void Enter(AnimationController.StatePlan state, float share, float fade)
    {
        State = state;
        Passes = 0;
        Time = share * (state.Clip?.Length ?? 0);
        if (state.Clip is { Loops: true } clip) Time %= clip.Length;
        NextCall = 0;
        // Events before the point of entry belong to the part that is left out.
        while (state.Clip is { } entered && NextCall < entered.Calls.Length && entered.Calls[NextCall].Time < Time) NextCall++;
        FadeLeft = FadeLength = fade;
    }

    /// <summary>Lets time pass, up to the end of the pass at the most.</summary>
    /// <returns>The time that is left for the next pass.</returns>
    public float Advance(float delta)
    {
        if (State?.Clip is not { } clip) return 0;
        var to = Time + delta;
        Time = MathF.Min(to, clip.Length);
        return clip.Loops && to >= clip.Length ? to - clip.Length : 0;
    }

    public void BeginPass()
    {
        Passes++;
        Time = 0;
        NextCall = 0;
    }
}
