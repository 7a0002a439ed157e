/*
 * Flees in one fixed direction with turbo on, until the time runs out or the arena's edge stops
 * the fish.
 */
namespace Client;

/// <summary>The state in which a fish flees from another one.</summary>
public sealed class FishAIEscapeState(FishAI fish) : FishAIState(fish)
{
    private float timer;

    public override void OnEnter(object? arg)
    {
        Steer((Vector3)arg!);
        timer = Fish.GetActionKeepDuration(FishAIStateType.Escape);
        Fish.Turbo(true);
    }

    public override void Execute()
    {
        timer -= Delta;
        if (timer > 0 && !Fish.HasTouchEdge) return;
        // Clear the flag, or a wandering state entered next could react to this same edge.
        if (timer > 0) Fish.HasTouchEdge = false;
        Fish.TransitionTo(FishAIStateType.Idle);
    }

    public override void OnExit() => Fish.Turbo(false);
}
