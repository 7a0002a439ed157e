using DefProto;

namespace Client;

/// <summary>A moving platform that stops while a player stands on it. It kills players who run in the other colour.</summary>
public sealed class ChunkColor_Anim : ChunkSwitch
{
    public Animator animator;
    public AnimationClip animationClip;
    public float speed = 1;

    /// <summary>How far inside the platform's edge a teammate must stand, in units. Otherwise, the platform moves back to them.</summary>
    private const float Margin = 0.2f;
    private const float ReturnSpeedFactor = 3;

    /// <summary>The distance within which players use this platform, in units. The other team's platforms are farther away.</summary>
    private const float LaneWidth = 6;

    private float PhaseShift => IsNamed("red") ? 0 : 0.5f;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillByColor(player, "chunk");
    }

    protected override void OnStart()
    {
        base.OnStart();
        RunWhenInScene(() => PlaySynchronized(animator, animationClip.Name, PhaseShift));
        animator.Speed = speed;
    }

    /// <summary>
    /// Keeps the platform in the same place for all players. After each stop, it moves a little faster or slower until it has made up for
    /// the delay.
    /// </summary>
    protected override void OnFrame()
    {
        if (animator.GetCurrentClip() is not { } playing || playing.Name != animationClip.Name) return;
        if (FindTeammateBeside() is { } mate) MoveTowards(mate, ReturnSpeedFactor * speed * World.Time.Delta / playing.Length);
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
    /// Returns a teammate who seems to stand beside the platform, or null. On their own screen they stand on it, because there is no other
    /// ground.
    /// </summary>
    private Player? FindTeammateBeside() => EnterPlayers.Any(player => player.isSelf)
        ? null
        : GameManager.Instance.OtherPlayers.Values.FirstOrDefault(
            mate => mate is OtherPlayer { IsOnFeet: true }
                && GetDistanceFromEdges(mate) is { Y: < 0.3f, Z: < 0, X: > -Margin and < LaneWidth });

    /// <summary>Returns how far a player is outside the platform's edges. Negative values mean inside.</summary>
    private Vector3 GetDistanceFromEdges(Player mate) =>
        Vector3.Abs(Transform.ToLocal(mate.Transform.Position)) - (Get<BoxCollider>()?.Size ?? default) / 2;

    private void MoveTowards(Player mate, float share)
    {
        var (gap, now) = (GetDistanceFromEdges(mate).X, animator.GetStateProgress());
        foreach (var step in (ReadOnlySpan<float>)[-share, share])
        {
            animator.Play(animator.GetStateNumber(), startProgress: now + step - MathF.Floor(now + step));
            animator.Evaluate(0);
            if (GetDistanceFromEdges(mate).X < gap) return;
        }
    }
}
