using DefProto;

namespace Client;

/// <summary>A moving platform that waits while somebody stands on it, in the colour of those who may.</summary>
public sealed class ChunkColor_Anim : ChunkSwitch
{
    public Animator animator;
    public AnimationClip animationClip;
    public float speed = 1;

    /// <summary>So far from its edge mates should be, and so much faster than usual it comes back to them.</summary>
    private const float Margin = 0.2f;
    private const float ComingBack = 3;

    /// <summary>The other team's cushions are farther away.</summary>
    private const float LaneWidth = 6;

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
        if (animator.CurrentClip() is not { } playing || playing.Name != animationClip.Name) return;
        if (FindMate() is { } mate) ComeTo(mate, ComingBack * speed * World.Time.Delta / playing.Length);
        if (SwitchedOn) return;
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

    /// <summary>
    /// Mates are seen to come when it has glided on. There is nothing else to stand on: for their own eyes it is below them.
    /// </summary>
    private Player? FindMate() => EnterPlayers.Any(player => player.isSelf)
        ? null
        : GameManager.Instance.OtherPlayers.Values.FirstOrDefault(
            mate => mate is OtherPlayer { IsOnFeet: true } && GapTo(mate) is { Y: < 0.3f, Z: < 0, X: > -Margin and < LaneWidth });

    /// <summary>How far somebody is outside of it; less than 0 within.</summary>
    private Vector3 GapTo(Player mate) =>
        Vector3.Abs(Transform.ToLocal(mate.Transform.Position)) - (Get<BoxCollider>()?.Size ?? default) / 2;

    private void ComeTo(Player mate, float share)
    {
        var (gap, now) = (GapTo(mate).X, animator.StateShare());
        foreach (var way in (ReadOnlySpan<float>)[-share, share])
        {
            animator.Play(animator.StateNumber(), share: now + way - MathF.Floor(now + way));
            animator.Evaluate(0);
            if (GapTo(mate).X < gap) return;
        }
    }
}
