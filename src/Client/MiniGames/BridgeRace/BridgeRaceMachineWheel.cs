namespace Client;

/// <summary>A rotating wheel in the bridge race, whose arms knock racers away.</summary>
public sealed class BridgeRaceMachineWheel : BridgeRaceMachine
{
    public Animator anim;

    /// <summary>Name of the animation that rotates the wheel.</summary>
    public string animationClip = "Turn";

    public override void TriggerPlayer(BridgeRacePlayer player, Vector3 dir)
    {
        if (IsActive && CanHit(player)) ReportHit(player, Maths.Normalize(dir));
    }

    protected override void InitMachineState()
    {
        // Skip the part of the animation that has already passed, so that all clients show the wheel in the same position.
        if (anim.GetClipLength(animationClip) is not (> 0 and var length)) return;
        var passed = (TimeUtil.GetServerTimeStampToMilliseconds() - startTime) / 1000f % length / length;
        anim.Play(animationClip, 0, passed < 0 ? passed + 1 : passed);
    }
}
