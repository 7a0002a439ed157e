using DefProto;

namespace Client;

/// <summary>Another player's dog: it goes where the server says, and guesses the way between two news.</summary>
public sealed class OtherPetDog : ParkPetDogBase
{
    private const float MoveChangeRate = 10;
    private const float FarNews = 3;
    private const float FarGuess = 5;
    private const float LongStep = 1;
    private const float Stuck = 0.2f;

    /// <summary>After so long without a word it stands, as its owner would.</summary>
    private const float LongestGuess = 0.8f;

    private Vector3 targetPosition;
    private float silence;

    /// <summary>The owner.</summary>
    [NotASetting]
    public long playerId { get; set; }

    public override void UpdateData(SCPetUpdate update)
    {
        base.UpdateData(update);
        if (update.ActionId != NoAction) PlayParkAction(update.ActionId);
    }

    public override void ContinueSyncWithService()
    {
        base.ContinueSyncWithService();
        targetPosition = Transform.LocalPosition;
    }

    public override void ForceSetPosition(Vector3 position)
    {
        base.ForceSetPosition(position);
        targetPosition = m_PetDogUpdateData.position = position;
    }

    protected override void rotate()
    {
        if (syncWithService && newUpdate) Transform.LocalRotation = Angle.Yaw(m_PetDogUpdateData.rotation);
    }

    protected override void move()
    {
        if (skipMoveUpdate)
        {
            skipMoveUpdate = false;
            return;
        }
        if (!syncWithService) return;
        var place = Transform.LocalPosition;
        if (!newUpdate && _speed == 0 && m_PetDogUpdateData.speed == 0 && grounded && Maths.Near(place, m_PetDogUpdateData.position))
            return;

        var isFresh = newUpdate;
        newUpdate = false;
        silence = isFresh ? 0 : silence + World.Time.Delta;
        targetPosition = isFresh ? m_PetDogUpdateData.position : targetPosition + Transform.Forward * (_speed * World.Time.Delta);
        var gap = targetPosition - place;
        if ((isFresh && gap.Length() > FarNews) || (gap with { Y = 0 }).Length() > FarGuess)
        {
            Jump();
            _verticalVelocity = -4;
        }
        else
        {
            var step = gap * Math.Clamp(World.Time.Delta * MoveChangeRate, 0, 1) + new Vector3(0, _verticalVelocity * World.Time.Delta, 0);
            _controller.Move(step);
            if (isFresh && step.Length() > LongStep && Vector3.Distance(Transform.LocalPosition, place) < Stuck) Jump();
        }
        _speed = silence < LongestGuess ? m_PetDogUpdateData.speed : 0;
        PlayRunAnim(_speed > 0, false);
    }

    private void Jump() => _controller.Teleport(Transform.Parent?.ToWorld(targetPosition) ?? targetPosition);
}
