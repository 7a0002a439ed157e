namespace Client;

/// <summary>Turns its weapon toward somebody who has come too near.</summary>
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
        // Who was told to turn nowhere would never be done.
        if (targetDirection == default || Vector3.Dot(Fish.Facing, targetDirection) >= Exactly) Fish.TransitionTo(FishAIStateType.Idle);
    }
}
