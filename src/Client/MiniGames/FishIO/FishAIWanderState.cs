namespace Client;

/// <summary>On the way somewhere, with an eye on the others.</summary>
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
