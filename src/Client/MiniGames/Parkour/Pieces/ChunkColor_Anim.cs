using DefProto;

namespace Client;

/// <summary>A moving platform that waits while somebody stands on it, in the colour of those who may.</summary>
public sealed class ChunkColor_Anim : ChunkSwitch
{
    public Animator animator;
    public AnimationClip animationClip;
    public float speed = 1;

    private float Ahead => IsNamed("red") ? 0 : 0.5f;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillByColor(player, "chunk");
    }

    protected override void OnStart()
    {
        base.OnStart();
        OnceInScene(() => PlayInPhase(animator, animationClip.Name, Ahead));
        animator.Speed = speed;
    }

    /// <summary>
    /// Everybody sees mates come and go a little later than these do. So that all soon see the platform at one place again, it makes up
    /// for each wait.
    /// </summary>
    protected override void OnFrame()
    {
        if (SwitchedOn || animator.CurrentClip() is not { } playing || playing.Name != animationClip.Name) return;
        var behind = ShareForAll(playing, Ahead) - animator.StateShare();
        behind -= MathF.Round(behind);
        animator.Speed = speed * (1 + Math.Clamp(behind * playing.Length, -0.5f, 0.5f));
    }

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOn(player, obj, machineData);
        animator.Speed = 0;
    }

    protected override void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOff(player, obj, machineData);
        animator.Speed = speed;
    }
}
