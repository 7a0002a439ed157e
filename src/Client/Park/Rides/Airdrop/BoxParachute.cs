namespace Client;

/// <summary>A parachute that opens, and folds when it is down.</summary>
public sealed class BoxParachute : Component
{
    public Animator animator;

    public event Action? OnEndAction;

    public event Action? OffEndAction;

    public void On() => animator.Play("Parachute_on");

    public void Off() => animator.Play("Parachute_off");

    /// <summary>The clips call these two when they end.</summary>
    public void OnEnd() => OnEndAction?.Invoke();

    public void OffEnd() => OffEndAction?.Invoke();
}
