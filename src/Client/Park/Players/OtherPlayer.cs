using System.Collections;

namespace Client;

/// <summary>Another player's character: it glides from one place that the server has told to the next.</summary>
public sealed partial class OtherPlayer : Player
{
    /// <summary>So late the end of a flight or a ride may still be told.</summary>
    private const float LongestNews = 1;

    private readonly RemoteMotion pursuit = new();
    private Model? visibleDetector;
    private bool limitOptimize;

    /// <summary>Nobody sees the character: it stands wherever the server says and moves no limb.</summary>
    public bool IsInOptimizeMode { get; private set; }

    /// <summary>They stand or walk where they are, whatever is below them here.</summary>
    public bool IsOnFeet => pursuit.IsOnFeet;

    protected override bool IsOnGround => IsOnFeet || base.IsOnGround;

    public override void InitData(bool ctrlByNet, DefProto.Player dat)
    {
        isSelf = false;
        base.InitData(ctrlByNet, dat);
        pursuit.Begin(playerData.position);
        Hear();
    }

    public override void UpdateData(DefProto.SyncPlayer dat)
    {
        base.UpdateData(dat);
        if (dat.Transform is not null) Hear();
    }

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        _controller.Teleport(pos);
        pursuit.Begin(pos);
        _speed = 0;
        ShowSpeed(0);
    }

    public override void ForceSetRotation(float rotation)
    {
        Transform.Rotation = Angle.Yaw(rotation);
        _targetRotation = rotation;
    }

    protected override void OnMovesAgain()
    {
        pursuit.Begin(Transform.LocalPosition);
        // Who went elsewhere at once may have said so before they got up here.
        this.After((int)(LongestNews * 1000), Hear);
    }

    /// <summary>Keeps the character moving also while nobody sees it.</summary>
    public void SetLimitOptimizeState(bool state) => limitOptimize = state;

    protected override void OnFrame()
    {
        CheckVisible();
        base.OnFrame();
    }

    protected override void OnChangeAvatar()
    {
        visibleDetector = avatarObject?.GetBelow<Model>();
        // A model knows whether it is seen while somebody listens.
        if (visibleDetector is not null) visibleDetector.SeenChanged += _ => { };
        if (IsInOptimizeMode) _animator?.Enabled = false;
    }

    protected override void rotate()
    {
        if (!syncWithService || !pursuit.IsTurning) return;
        Transform.Rotation = pursuit.Turn(Transform.Rotation, IsInOptimizeMode ? 1 : World.Time.Delta);
    }

    protected override void move()
    {
        if (skipMoveUpdate)
        {
            skipMoveUpdate = false;
            return;
        }
        if (!syncWithService) return;
        // A flight goes on while nobody looks.
        if (gloveBeatBackRoutine is { IsDone: false })
        {
            _speed = 0;
            ShowSpeed(0);
            _controller.Move(new Vector3(0, _verticalVelocity * World.Time.Delta, 0));
            return;
        }
        var isThere = Maths.Near(pursuit.Told, Transform.LocalPosition);
        if (IsInOptimizeMode)
        {
            if (!isThere) Transform.LocalPosition = pursuit.Told;
            return;
        }
        if (isThere && !pursuit.IsMoving && _speed == 0 && grounded) return;
        pursuit.Walk(_controller, _verticalVelocity, World.Time.Delta);
        _speed = pursuit.IsMoving ? playerData.speed : 0;
        ShowSpeed(_speed);
    }

    private void Hear()
    {
        if (!syncWithService) return;
        (_targetRotation, _verticalVelocity) = (playerData.rotation, playerData.speedV);
        pursuit.Hear(playerData.position, _targetRotation, playerData.speed, playerData.speedV);
    }

    /// <summary>Flies as soon as the glove strikes. The news of it come later, and until the last they would only call them back.</summary>
    protected override IEnumerator BeBeatenBack(Vector3 hitDir)
    {
        for (var flight = base.BeBeatenBack(hitDir); flight.MoveNext();) yield return flight.Current;
        yield return Wait.Seconds(LongestNews);
    }

    private void CheckVisible()
    {
        if (!visibleDetector.IsAlive()) return;
        var isHidden = !visibleDetector.IsSeen && !limitOptimize && SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene;
        if (isHidden == IsInOptimizeMode) return;
        IsInOptimizeMode = isHidden;
        if (_animator is null) return;
        // What was asked of the limbs meanwhile is over.
        if (!isHidden) _animator.ResetTriggers();
        _animator.Enabled = !isHidden;
    }
}
