namespace Client;

/// <summary>Notices when an animation leaves one of its states.</summary>
public sealed class FireworksBoxStateHook : Component
{
    public Animator animator;
    public string state = "";

    private bool wasIn;

    [NotASetting]
    public Action? endCallBack { get; set; }

    protected override void OnAfterFrame()
    {
        var isIn = animator.StateName() == state;
        if (wasIn && !isIn) endCallBack?.Invoke();
        wasIn = isIn;
    }
}
