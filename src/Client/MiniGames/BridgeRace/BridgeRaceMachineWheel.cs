namespace Client;

/// <summary>Arms that go round and sweep racers away.</summary>
public sealed class BridgeRaceMachineWheel : BridgeRaceMachine
{
    public Animator anim;

    /// <summary>The state in which it turns.</summary>
    public string animationClip = "Turn";

    public override void TriggerPlayer(BridgeRacePlayer player, Vector3 dir)
    {
        if (IsActive && CanHit(player)) Report(player, Maths.Normalize(dir));
    }

    protected override void InitMachineState()
    {
        // It has been going round since its start, for everybody.
        if (anim.ClipLength(animationClip) is not (> 0 and var length)) return;
        var passed = (TimeUtil.GetServerTimeStampToMilliseconds() - startTime) / 1000f % length / length;
        anim.Play(animationClip, 0, passed < 0 ? passed + 1 : passed);
    }
}
