using DefProto;

namespace Client;

/// <summary>A moving platform that stops while a player stands on it. It is red or blue, and kills players of the other colour.</summary>
public sealed class ChunkColor_Anim : ChunkSwitch
{
    public Animator animator;
    public AnimationClip animationClip;
    public float speed = 1;

    /// <summary>The platform moves towards a teammate until they are this far inside its edge, in units.</summary>
    private const float Margin = 0.2f;
    private const float ReturnSpeedFactor = 3;

    /// <summary>Players farther than this from the platform, in units, are on the other team's track.</summary>
    private const float LaneWidth = 6;

    private float PhaseShift => ObjectNameContains("red") ? 0 : 0.5f;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillIfWrongColor(player, "chunk");
    }

    protected override void OnStart()
    {
        base.OnStart();
        RunWhenInScene(() => PlaySynchronized(animator, animationClip.Name, PhaseShift));
        animator.Speed = speed;
    }

    /// <summary>After a stop, moves the platform a little faster or slower until all players see it in the same place again.</summary>
    protected override void OnFrame()
    {
        if (animator.GetCurrentClip() is not { } playing || playing.Name != animationClip.Name) return;
        if (FindTeammateBeside() is { } mate) MovePlatformTowards(mate, ReturnSpeedFactor * speed * World.Time.Delta / playing.Length);
        if (SwitchedOn) return;
        var behind = GetSynchronizedProgress(playing, PhaseShift) - animator.GetStateProgress();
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

    /// <summary>
    /// Returns a teammate who is beside the platform here, but standing on it on their own screen. Otherwise, returns null.
    /// </summary>
    private Player? FindTeammateBeside() => EnterPlayers.Any(player => player.isSelf)
        ? null
        : GameManager.Instance.OtherPlayers.Values.FirstOrDefault(
            mate => mate is OtherPlayer { IsOnFeet: true }
                && GetDistanceFromEdges(mate) is { Y: < 0.3f, Z: < 0, X: > -Margin and < LaneWidth });

    /// <summary>
    /// Returns a teammate's distance from the platform's edges, in units. Negative values mean that they are inside the edges.
    /// </summary>
    private Vector3 GetDistanceFromEdges(Player teammate) =>
        Vector3.Abs(Transform.ToLocal(teammate.Transform.Position)) - (Get<BoxCollider>()?.Size ?? default) / 2;

    private void MovePlatformTowards(Player teammate, float progressStep)
    {
        var (gap, now) = (GetDistanceFromEdges(teammate).X, animator.GetStateProgress());
        foreach (var step in (ReadOnlySpan<float>)[-progressStep, progressStep])
        {
            animator.Play(animator.GetStateNumber(), startProgress: now + step - MathF.Floor(now + step));
            animator.AdvanceAndApplyPose(0);
            if (GetDistanceFromEdges(teammate).X < gap) return;
        }
    }
}
