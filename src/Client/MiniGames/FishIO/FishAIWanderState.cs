namespace Client;

/// <summary>Base class for states in which a fish swims around and watches out for other fish.</summary>
public abstract class FishAIWanderState(FishAI fish) : FishAIState(fish)
{
    private protected float timer;

    public override void Execute()
    {
        timer -= Delta;
        if (timer <= 0)
        {
            Fish.TransitionTo(FishAIStateType.Idle);
        }
        else if (Fish.DefendAttackDetect(out var direction))
        {
            Fish.TransitionTo(FishAIStateType.DefendAttack, direction);
        }
        else if (Fish.EscapeDetect(out var escape) && escape != default)
        {
            Fish.TransitionTo(FishAIStateType.Escape, escape);
        }
        else if (Fish.HasTouchEdge)
        {
            Fish.HasTouchEdge = false;
            Fish.TransitionTo(FishAIStateType.Idle);
        }
    }
}
