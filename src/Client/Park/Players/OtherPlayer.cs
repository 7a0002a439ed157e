using System.Collections;

namespace Client;

/// <summary>Another player's character: it glides from one place that the server has told to the next.</summary>
public sealed class OtherPlayer : Player
{
    private const float MoveChangeRate = 10;
    private const float NewsWeight = 0.25f;

    /// <summary>Nobody turns in a single frame.</summary>
    private const float TurnTime = 0.06f;

    /// <summary>So late the end of a flight or a ride may still be told.</summary>
    private const float LongestNews = 1;

    /// <summary>
    /// Who walks is heard of ten times a second. Nobody walks on for longer without a word: they have lost their line, or do something
    /// else, and would soon be far out of the park.
    /// </summary>
    private const float LongestGuess = 0.8f;

    /// <summary>So far from their place nobody is shown for long who stands still.</summary>
    private const float FarthestOff = 0.3f;

    private Vector3 targetPosition;
    private float silence;
    private Model? visibleDetector;
    private bool limitOptimize;
    private bool isTurning;

    /// <summary>Nobody sees the character: it stands wherever the server says and moves no limb.</summary>
    public bool IsInOptimizeMode { get; private set; }

    public override void InitData(bool ctrlByNet, DefProto.Player dat)
    {
        isSelf = false;
        base.InitData(ctrlByNet, dat);
        targetPosition = playerData.position;
    }

    public override void ForceSetPosition(Vector3 pos)
    {
        skipMoveUpdate = true;
        _controller.Teleport(pos);
        targetPosition = pos;
        _speed = 0;
        ShowSpeed(0);
    }

    public override void ForceSetRotation(float rotation)
    {
        Transform.Rotation = Angle.Yaw(rotation);
        _targetRotation = rotation;
        isTurning = false;
    }

    public override void ContinueSyncWithService()
    {
        base.ContinueSyncWithService();
        targetPosition = Transform.Position;
        // Who went elsewhere at once may have said so before they got up here.
        this.After((int)(LongestNews * 1000), () => newUpdate = true);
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
        if (!syncWithService) return;
        if (newUpdate) (_targetRotation, isTurning) = (playerData.rotation, true);
        if (!isTurning) return;
        var now = Maths.SmoothDampAngle(Transform.Angles.Y, _targetRotation, ref _rotationVelocity, TurnTime, World.Time.Delta);
        if (IsInOptimizeMode || MathF.Abs(Angle.Difference(now, _targetRotation)) < 1) ForceSetRotation(_targetRotation);
        else Transform.Rotation = Angle.Yaw(now);
    }

    protected override void move()
    {
        if (skipMoveUpdate)
        {
            skipMoveUpdate = false;
            return;
        }
        if (!syncWithService) return;
        var place = Transform.Position;
        if (!newUpdate && _speed == 0 && playerData.speed == 0 && grounded && Maths.Near(playerData.position, place)) return;

        // A flight goes on while nobody looks.
        if (gloveBeatBackRoutine is { IsDone: false })
        {
            _speed = 0;
            ShowSpeed(0);
            _controller.Move(new Vector3(0, _verticalVelocity * World.Time.Delta, 0));
            return;
        }
        if (IsInOptimizeMode)
        {
            // Where they stood before a ride is no news after it.
            if (newUpdate) targetPosition = playerData.position;
            // Also who was still on the way there when they were last seen.
            Transform.LocalPosition = targetPosition;
            return;
        }
        var isFresh = newUpdate;
        newUpdate = false;
        silence = isFresh ? 0 : silence + World.Time.Delta;
        // Between two updates the character goes on as it went. News of a walker come now early, now late: each corrects
        // the way a little, so that nobody stumbles.
        var ahead = targetPosition + Vector3.Transform(Vector3.UnitZ, Angle.Yaw(_targetRotation)) * _speed * World.Time.Delta;
        if (isFresh)
        {
            // A jump is over too soon to be corrected little by little.
            ahead.Y = playerData.position.Y;
            _verticalVelocity = playerData.speedV;
        }
        var isMoving = _speed > 0 && playerData.speed > 0;
        var isOnTheWay = isMoving && Vector3.Distance(ahead, playerData.position) < 1;
        targetPosition = !isFresh ? ahead : isOnTheWay ? Vector3.Lerp(ahead, playerData.position, NewsWeight) : playerData.position;
        var gap = targetPosition - place;
        // Whoever has come around something, or jumped onto it, may have met its side here, when the news of it came late.
        var isQuiet = playerData.speed == 0 && silence >= LongestGuess && silence - World.Time.Delta < LongestGuess;
        if ((isQuiet && gap.Length() > FarthestOff) || (isFresh && gap.Length() > 3) || (gap with { Y = 0 }).Length() > 5)
        {
            _controller.Teleport(targetPosition);
            _verticalVelocity = -4;
        }
        else
        {
            var step = gap * Math.Clamp(World.Time.Delta * MoveChangeRate, 0, 1) + new Vector3(0, _verticalVelocity * World.Time.Delta, 0);
            _controller.Move(step);
            var isStuck = isFresh && step.Length() > 1 && Vector3.Distance(Transform.Position, place) < 0.2f;
            if (isStuck) _controller.Teleport(targetPosition);
        }
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkourScene) _verticalVelocity = playerData.speedV;
        _speed = silence < LongestGuess ? playerData.speed : 0;
        ShowSpeed(_speed);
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
