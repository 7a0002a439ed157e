namespace Client;

/// <summary>The pump that restores a player's balloons in a duel. Each stroke blows out a puff of air.</summary>
public sealed class DuelEffectInflator : Component
{
    public Particles[] ps = [];

    protected override void OnStart() => Object.GetBelow<AnimationHelper>()?.SetStepCallback(_ =>
    {
        foreach (var puff in ps) puff.Play();
    });
}
