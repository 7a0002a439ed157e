namespace Client;

/// <summary>The middle of a hoop.</summary>
public sealed class GoalArea : Component, ITriggerListener
{
    private Action<SceneObject>? onGoal;

    public void SetAction(Action<SceneObject> action) => onGoal = action;

    public void OnTriggerEnter(Collider other) => onGoal?.Invoke(other.Object);
}
