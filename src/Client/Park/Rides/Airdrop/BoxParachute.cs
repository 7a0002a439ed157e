namespace Client;

/// <summary>The parachute of a treasure box. It opens when the box is dropped, and folds up after the landing.</summary>
public sealed class BoxParachute : Component
{
    public Animator animator;

    public event Action? OnEndAction;

    public event Action? OffEndAction;

    public void On() => animator.Play("Parachute_on");

    public void Off() => animator.Play("Parachute_off");

    /// <summary>The animation calls this when the parachute is open.</summary>
    public void OnEnd() => OnEndAction?.Invoke();

    public void OffEnd() => OffEndAction?.Invoke();
}
