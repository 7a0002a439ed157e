namespace Client;

/// <summary>Runs a callback when an animation leaves a certain state.</summary>
public sealed class FireworksBoxStateHook : Component
{
    public Animator animator;
    public string state = "";

    private bool wasIn;

    [NotASetting]
    public Action? endCallBack { get; set; }

    protected override void OnAfterFrame()
    {
        var isIn = animator.GetStateName() == state;
        if (wasIn && !isIn) endCallBack?.Invoke();
        wasIn = isIn;
    }
}
