namespace Client;

/// <summary>The state in which a fish decides what to do next.</summary>
public sealed class FishAIIdleState(FishAI fish) : FishAIState(fish)
{
    public override void Execute()
    {
        if (Fish.AttackDetect() is { } target && Fish.GetRandomBetween(0, 1) < Fish.AttackProbability)
            Fish.TransitionTo(FishAIStateType.Attack, target);
        else Fish.TransitionTo(Fish.GetRandomBetween(0, 1) < Fish.FindTargetProbability ? FishAIStateType.Target : FishAIStateType.Random);
    }
}
