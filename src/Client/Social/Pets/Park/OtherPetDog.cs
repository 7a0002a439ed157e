using DefProto;

namespace Client;

/// <summary>
/// Another player's dog in the park. The server sends its position several times a second, and the movement in between is estimated.
/// </summary>
public sealed class OtherPetDog : ParkPetDogBase
{
    private readonly RemoteMotion pursuit = new();

    /// <summary>The uid of the player whom the dog follows.</summary>
    [NotASetting]
    public long playerId { get; set; }

    public override void UpdateData(SCPetUpdate update)
    {
        base.UpdateData(update);
        if (update.Transform is not null && syncWithService)
            pursuit.Hear(m_PetDogUpdateData.position, m_PetDogUpdateData.rotation, m_PetDogUpdateData.speed, m_PetDogUpdateData.speedV);
        if (update.ActionId != NoAction) PlayParkAction(update.ActionId);
    }

    public override void ContinueSyncWithService()
    {
        base.ContinueSyncWithService();
        pursuit.Begin(Transform.LocalPosition);
    }

    public override void ForceSetPosition(Vector3 position)
    {
        base.ForceSetPosition(position);
        m_PetDogUpdateData.position = position;
        pursuit.Begin(position);
    }

    protected override void rotate()
    {
        if (syncWithService && pursuit.IsTurning) Transform.LocalRotation = pursuit.Turn(Transform.LocalRotation, World.Time.Delta);
    }

    protected override void move()
    {
        if (skipMoveUpdate)
        {
            skipMoveUpdate = false;
            return;
        }
        if (!syncWithService) return;
        if (!pursuit.IsMoving && _speed == 0 && pursuit.IsOnFeet && Maths.Near(Transform.LocalPosition, m_PetDogUpdateData.position))
            return;
        pursuit.Walk(_controller, _verticalVelocity, World.Time.Delta);
        _speed = pursuit.IsMoving ? m_PetDogUpdateData.speed : 0;
        PlayRunAnim(_speed > 0, false);
    }
}
