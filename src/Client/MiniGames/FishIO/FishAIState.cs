namespace Client;

/// <summary>One thing that a fish does until it goes on to another.</summary>
public abstract class FishAIState(FishAI fish)
{
    private protected FishAI Fish => fish;

    private protected float Delta => Fish.World.Time.Delta;

    public virtual void OnEnter(object? arg) { }

    /// <summary>Runs every frame.</summary>
    public virtual void Execute() { }

    public virtual void OnExit() { }

    private protected void Steer(Vector3 direction) => Fish.SetInputVector(new Vector2(direction.X, direction.Y));
}
