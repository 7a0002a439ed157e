/*
 * Stops a platform's animation under a player, and keeps its position equal between clients by
 * sending the animation state along with the event. PlayerTriggerEnter sends the local player's
 * step, OnSwitchOn stores such a message and freezes the animator, and OnSwitchOff resumes from
 * the stored progress. When the partner leaves and comes back, OnPlayerJoinScene sends them the
 * current state, and NetForcSync applies it on their side. ExId ties each message to one platform.
 */
using DefProto;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>A moving platform that stops while a player stands on it. All players see it stop in the same place.</summary>
public sealed class ChunkColor_NetAnim : NetChunkObject
{
    public Animator animator;
    public AnimationClip animationClip;

    /// <summary>The message from the player who has stopped the platform.</summary>
    private MachinePlayerEnter? machinePlayerEnter;

    /// <summary>Whether the player's teammate has left the scene, and hasn't returned yet.</summary>
    private bool cpHasOffLine;

    private bool IsPlaying => animator.GetCurrentClip()?.Name == animationClip.Name;

    public override void PlayerTriggerEnter(Player player)
    {
        if (reportPlayerEnter) Course?.OnPlayerEnterChunk(player, this);
        // Each client reports only its own player, so one step isn't sent again by everyone who
        // sees it.
        if (!KillIfWrongColor(player, "color") && player.isSelf)
            SendToAllPlayers(
                DataType.EplayerEnter, AddAnimationState(new MachinePlayerEnter { Uid = DataManager.Instance.uid, IsEntered = true }));
    }

    protected override void OnStart()
    {
        base.OnStart();
        // Red platforms start at progress 0 and the others at 0.5, which keeps them half a cycle
        // apart.
        RunWhenInScene(() => PlaySynchronized(animator, animationClip.Name, ObjectNameContains("red") ? 0 : 0.5f));
    }

    protected override void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOn(player, obj, machineData);
        // Keeps the message only if it is a step on this very platform, because OnSwitchOff takes
        // the resume position from it.
        if (machineData?.Type == (int)DataType.EplayerEnter
            && TryRead<MachinePlayerEnter>(machineData, out var step)
            && step.MachineId == ExId)
            machinePlayerEnter = step;
        animator.Speed = 0;
    }

    /// <summary>Lets the platform move again, starting from the position that was reported when it stopped.</summary>
    protected override void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        base.OnSwitchOff(player, obj, machineData);
        // The speed of 0 lasts only until Speed is set to 1 below. What matters here is the jump
        // to the reported progress.
        if (machinePlayerEnter is { } step) PlayAnimationFrom(step.StateNameHash, 0, step.FixedTime);
        machinePlayerEnter = null;
        animator.Speed = 1;
    }

    protected override void OnPlayerExitScene(List<Player> leavingPlayers)
    {
        base.OnPlayerExitScene(leavingPlayers);
        var partner = MatchGroupController.Instance.GetOtherPlayerId();
        // Once set, the flag survives later exits by other players, until the partner rejoins.
        cpHasOffLine |= leavingPlayers.Exists(player => player.playerData.uid == partner);
    }

    /// <summary>Sends the platform's state to a teammate who returns after a lost connection.</summary>
    protected override void OnPlayerJoinScene(List<Player> joined)
    {
        var partner = MatchGroupController.Instance.GetOtherPlayerId();
        if (!cpHasOffLine || !joined.Exists(player => player.playerData.uid == partner)) return;
        cpHasOffLine = false;
        // Platforms on the other team's track send nothing.
        if (chunk.TrackId != Course?.SelfTrackId()) return;
        var isHeld = SwitchedOn && switchOnInfo is not null && machinePlayerEnter is not null;
        // The stored step is cloned so that setting TargetUid doesn't change the copy that
        // OnSwitchOff needs.
        var state = isHeld ? machinePlayerEnter!.Clone() : AddAnimationState(new MachinePlayerEnter());
        state.TargetUid = partner;
        SendToAllPlayers(
            DataType.EforceSync,
            new MachineData { Type = (int)(isHeld ? DataType.EplayerEnter : DataType.EanimSync), Data = Any.Pack(state) });
    }

    protected override bool NetForcSync(MachineData innerMessage)
    {
        // Only a client that is restoring a lost connection accepts the state. False means that
        // the message wasn't applied here.
        if (!MatchGroupController.Instance.IsOfflineRestore || !TryRead<MachinePlayerEnter>(innerMessage, out var state)) return false;
        if (state.MachineId != ExId || state.TargetUid != DataManager.Instance.uid) return false;
        PlayAnimationFrom(state.StateNameHash, state.Speed, state.FixedTime);
        if (innerMessage.Type == (int)DataType.EplayerEnter) NetPlayerEnter(state.Uid, state.IsEntered, innerMessage);
        return true;
    }

    private MachinePlayerEnter AddAnimationState(MachinePlayerEnter message)
    {
        (message.MachineId, message.Speed) = (ExId, 1);
        // Without the clip there is no position to report, so the message keeps just ExId and
        // speed 1.
        if (!IsPlaying) return message;
        // Progress can exceed 1, so only the fraction is sent: 2.75 becomes 0.75, which
        // PlayAnimationFrom accepts.
        var share = animator.GetStateProgress();
        (message.StateNameHash, message.Speed, message.FixedTime) = (animator.GetStateNumber(), animator.Speed, share - MathF.Floor(share));
        return message;
    }

    private void PlayAnimationFrom(int stateNumber, float speed, float progress)
    {
        // Written as a negated range so that NaN is rejected too.
        if (progress is not (>= 0 and <= 1) || !IsPlaying) return;
        animator.Play(stateNumber, startProgress: progress);
        animator.Speed = speed;
    }
}
