using DefProto;

namespace Client;

/// <summary>A moving platform that waits while somebody stands on it, in the colour of those who may.</summary>
public sealed class ChunkColor_Anim : ChunkSwitch
{
    public Animator animator;
    public AnimationClip animationClip;
    public float speed = 1;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillByColor(player, "chunk");
    }

    protected override void OnStart()
    {
        base.OnStart();
        OnceInScene(() => PlayInPhase(animator, animationClip.Name, IsNamed("red") ? 0 : 0.5f));
        animator.Speed = speed;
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
