namespace Client;

/// <summary>The state in which a fish chases another one to hit it with its weapon.</summary>
public sealed class FishAIAttackState(FishAI fish) : FishAIState(fish)
{
    private FishBase? targetFish;
    private float keepTimer = 2;
    private Vector3 currentDirection;

    public override void OnEnter(object? arg)
    {
        targetFish = arg as FishBase;
        if (targetFish.IsAlive()) currentDirection = targetFish.Transform.Position - Fish.Transform.Position;
        keepTimer = Fish.GetActionKeepDuration(FishAIStateType.Attack);
        Fish.Turbo(true);
    }

    public override void Execute()
    {
        keepTimer -= Delta;
        if (!targetFish.IsAlive() || keepTimer <= 0 || !Fish.CanAttackTargetFish(targetFish))
        {
            Fish.TransitionTo(FishAIStateType.Idle);
            return;
        }
        // Turn gradually, so that the fish reacts a little late if its target dodges.
        var wanted = Maths.Normalize(targetFish.Transform.Position - Fish.Transform.Position);
        currentDirection = Maths.Lerp(currentDirection, wanted, Delta * Fish.World.Random.Next(1, 5));
        Steer(currentDirection);
    }

    public override void OnExit() => Fish.Turbo(false);
}
