using DefProto;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>A moving platform that stops while a player stands on it. It stops in the same place for everyone.</summary>
public sealed class ChunkColor_NetAnim : NetChunkObject
{
    public Animator animator;
    public AnimationClip animationClip;

    /// <summary>The message about the player who has stopped the platform.</summary>
    private MachinePlayerEnter? machinePlayerEnter;

    /// <summary>Whether the player's teammate has lost the connection.</summary>
    private bool cpHasOffLine;

    private bool IsPlaying => animator.GetCurrentClip()?.Name == animationClip.Name;

    public override void PlayerTriggerEnter(Player player)
    {
        if (reportPlayerEnter) Course?.OnPlayerEnterChunk(player, this);
        if (!KillByColor(player, "color") && player.isSelf)
            Send(DataType.EplayerEnter, ReadAnimation(new MachinePlayerEnter { Uid = DataManager.Instance.uid, IsEntered = true }));
    }

    protected override void OnStart()
    {
        base.OnStart();
        RunWhenInScene(() => PlaySynchronized(animator, animationClip.Name, IsNamed("red") ? 0 : 0.5f));
    }

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOn(player, obj, machineData);
        if (machineData?.Type == (int)DataType.EplayerEnter
            && TryRead<MachinePlayerEnter>(machineData, out var step)
            && step.MachineId == ExId)
            machinePlayerEnter = step;
        animator.Speed = 0;
    }

    /// <summary>Moves on from the place where the platform was for the player who stopped it.</summary>
    protected override void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOff(player, obj, machineData);
        if (machinePlayerEnter is { } step) SetAnimation(step.StateNameHash, 0, step.FixedTime);
        machinePlayerEnter = null;
        animator.Speed = 1;
    }

    protected override void OnPlayerExitScene(List<Player> left)
    {
        base.OnPlayerExitScene(left);
        var partner = MatchGroupController.Instance.GetOtherPlayerId();
        cpHasOffLine |= left.Exists(player => player.playerData.uid == partner);
    }

    /// <summary>Sends the platform's state to a teammate who returns after a lost connection.</summary>
    protected override void OnPlayerJoinScene(List<Player> joined)
    {
        var partner = MatchGroupController.Instance.GetOtherPlayerId();
        if (!cpHasOffLine || !joined.Exists(player => player.playerData.uid == partner)) return;
        cpHasOffLine = false;
        if (chunk.TrackId != Course?.SelfTrackId()) return;
        var isHeld = SwitchedOn && switchOnInfo is not null && machinePlayerEnter is not null;
        var state = isHeld ? machinePlayerEnter!.Clone() : ReadAnimation(new MachinePlayerEnter());
        state.TargetUid = partner;
        Send(
            DataType.EforceSync,
            new MachineData { Type = (int)(isHeld ? DataType.EplayerEnter : DataType.EanimSync), Data = Any.Pack(state) });
    }

    protected override bool NetForcSync(MachineData inner)
    {
        if (!MatchGroupController.Instance.IsOfflineRestore || !TryRead<MachinePlayerEnter>(inner, out var state)) return false;
        if (state.MachineId != ExId || state.TargetUid != DataManager.Instance.uid) return false;
        SetAnimation(state.StateNameHash, state.Speed, state.FixedTime);
        if (inner.Type == (int)DataType.EplayerEnter) NetPlayerEnter(state.Uid, state.IsEntered, inner);
        return true;
    }

    private MachinePlayerEnter ReadAnimation(MachinePlayerEnter state)
    {
        (state.MachineId, state.Speed) = (ExId, 1);
        if (!IsPlaying) return state;
        var share = animator.GetStateProgress();
        (state.StateNameHash, state.Speed, state.FixedTime) = (animator.GetStateNumber(), animator.Speed, share - MathF.Floor(share));
        return state;
    }

    private void SetAnimation(int state, float speed, float share)
    {
        if (share is not (>= 0 and <= 1) || !IsPlaying) return;
        animator.Play(state, startProgress: share);
        animator.Speed = speed;
    }
}
