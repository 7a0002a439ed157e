namespace Client;

/// <summary>The state in which a fish turns its weapon towards another one that has come too close.</summary>
public sealed class FishAIDefendAttackState(FishAI fish) : FishAIState(fish)
{
    private const float Exactly = 1 - 1e-6f;

    private Vector3 targetDirection;

    public override void OnEnter(object? arg)
    {
        targetDirection = (Vector3)arg!;
        Steer(targetDirection);
    }

    public override void Execute()
    {
        // Leave this state if the direction is zero, because the fish can't turn towards it.
        if (targetDirection == default || Vector3.Dot(Fish.Facing, targetDirection) >= Exactly) Fish.TransitionTo(FishAIStateType.Idle);
    }
}
