namespace Client;

/// <summary>Something that a fish controlled by the AI can do, such as fleeing or attacking.</summary>
public abstract class FishAIState(FishAI fish)
{
    private protected FishAI Fish => fish;

    private protected float Delta => Fish.World.Time.Delta;

    public virtual void OnEnter(object? arg) { }

    /// <summary>Called in every frame while the fish is in this state.</summary>
    public virtual void Execute() { }

    public virtual void OnExit() { }

    private protected void Steer(Vector3 direction) => Fish.SetInputVector(new Vector2(direction.X, direction.Y));
}
