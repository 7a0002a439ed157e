namespace Client;

/// <summary>A pump that puffs with each stroke.</summary>
public sealed class DuelEffectInflator : Component
{
    public Particles[] ps = [];

    protected override void OnStart() => Object.GetBelow<AnimationHelper>()?.SetStepCallback(_ =>
    {
        foreach (var puff in ps) puff.Play();
    });
}
