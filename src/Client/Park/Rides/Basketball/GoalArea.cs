namespace Client;

/// <summary>The inside of a basketball hoop. It notices when a ball goes in.</summary>
public sealed class GoalArea : Component, ITriggerListener
{
    private Action<SceneObject>? onGoal;

    public void SetGoalAction(Action<SceneObject> action) => onGoal = action;

    public void OnTriggerEnter(Collider other) => onGoal?.Invoke(other.Object);
}
