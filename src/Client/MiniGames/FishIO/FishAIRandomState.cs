namespace Client;

/// <summary>The state in which a fish swims in a random direction.</summary>
public sealed class FishAIRandomState(FishAI fish) : FishAIWanderState(fish)
{
    public override void OnEnter(object? arg)
    {
        var (sin, cos) = MathF.SinCos(Fish.GetRandomBetween(0, MathF.Tau));
        Fish.SetInputVector(new Vector2(cos, sin));
        timer = Fish.GetActionKeepDuration(FishAIStateType.Random);
    }
}
