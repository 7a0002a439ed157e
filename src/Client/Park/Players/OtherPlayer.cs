using System.Collections;

namespace Client;

/// <summary>The character of another player or a resident. It moves smoothly between the positions that the server sends.</summary>
public sealed partial class OtherPlayer : Player
{
    /// <summary>
    /// After a character has been knocked back or has left a ride, outdated positions may still arrive for this many seconds.
    /// </summary>
    private const float MaxUpdateDelay = 1;

    private readonly RemoteMotion remoteMotion = new();
    private Model? visibleDetector;
    private bool limitOptimize;

    /// <summary>Whether the character is out of view. It then isn't animated, and appears directly at each new position.</summary>
    public bool IsInOptimizeMode { get; private set; }

    /// <summary>Whether the character is standing or walking on its own client, and not jumping or falling.</summary>
    public bool IsOnFeet => remoteMotion.IsOnFeet;

    protected override bool IsOnGround => IsOnFeet || base.IsOnGround;

    public override void InitData(bool ctrlByNet, DefProto.Player dat)
    {
        isSelf = false;
        base.InitData(ctrlByNet, dat);
        remoteMotion.Begin(playerData.position);
        UpdateRemoteMotion();
    }

    public override void UpdateData(DefProto.SyncPlayer dat)
    {
        base.UpdateData(dat);
        if (dat.Transform is not null) UpdateRemoteMotion();
    }

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        _controller.Teleport(pos);
        remoteMotion.Begin(pos);
        _speed = 0;
        SetWalkAnimationSpeed(0);
    }

    public override void ForceSetRotation(float rotation)
    {
        Transform.Rotation = Angle.YawToRotation(rotation);
        _targetRotation = rotation;
    }

    protected override void OnSyncContinued()
    {
        remoteMotion.Begin(Transform.LocalPosition);
        // The player may have walked away during the pause. Apply their latest position once it can't be outdated any more.
        this.RunAfter((int)(MaxUpdateDelay * 1000), UpdateRemoteMotion);
    }

    /// <summary>Sets whether the character keeps moving smoothly while it is out of view.</summary>
    public void SetLimitOptimizeState(bool isSmoothWhenHidden) => limitOptimize = isSmoothWhenHidden;

    protected override void OnFrame()
    {
        UpdateVisibility();
        base.OnFrame();
    }

    protected override void OnChangeAvatar()
    {
        visibleDetector = avatarObject?.GetBelow<Model>();
        // The model tracks its visibility only if this event has a listener.
        if (visibleDetector is not null) visibleDetector.InViewChanged += _ => { };
        if (IsInOptimizeMode) _animator?.Enabled = false;
    }

    protected override void rotate()
    {
        if (!syncWithService || !remoteMotion.IsTurning) return;
        Transform.Rotation = remoteMotion.Turn(Transform.Rotation, IsInOptimizeMode ? 1 : World.Time.Delta);
    }

    protected override void move()
    {
        if (skipMoveUpdate)
        {
            skipMoveUpdate = false;
            return;
        }
        if (!syncWithService) return;
        // A character who is knocked back keeps flying, even out of view.
        if (gloveBeatBackRoutine is { IsDone: false })
        {
            _speed = 0;
            SetWalkAnimationSpeed(0);
            _controller.Move(new Vector3(0, _verticalVelocity * World.Time.Delta, 0));
            return;
        }
        var isThere = Maths.AreClose(remoteMotion.LastKnownPosition, Transform.LocalPosition);
        if (IsInOptimizeMode)
        {
            if (!isThere) Transform.LocalPosition = remoteMotion.LastKnownPosition;
            return;
        }
        if (isThere && !remoteMotion.IsMoving && _speed == 0 && grounded) return;
        remoteMotion.Walk(_controller, _verticalVelocity, World.Time.Delta);
        _speed = remoteMotion.IsMoving ? playerData.speed : 0;
        SetWalkAnimationSpeed(_speed);
    }

    private void UpdateRemoteMotion()
    {
        if (!syncWithService) return;
        (_targetRotation, _verticalVelocity) = (playerData.rotation, playerData.speedV);
        remoteMotion.ApplyUpdate(playerData.position, _targetRotation, playerData.speed, playerData.speedV);
    }

    /// <summary>Knocks the character back, and then ignores positions from the server for a second, because they may be outdated.</summary>
    protected override IEnumerator KnockBack(Vector3 hitDir)
    {
        for (var flight = base.KnockBack(hitDir); flight.MoveNext();) yield return flight.Current;
        yield return Wait.Seconds(MaxUpdateDelay);
    }

    private void UpdateVisibility()
    {
        if (!visibleDetector.IsAlive()) return;
        var isHidden = !visibleDetector.IsInView && !limitOptimize && SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene;
        if (isHidden == IsInOptimizeMode) return;
        IsInOptimizeMode = isHidden;
        if (_animator is null) return;
        // Forget animations that were triggered while the character was out of view.
        if (!isHidden) _animator.ResetTriggers();
        _animator.Enabled = !isHidden;
    }
}
