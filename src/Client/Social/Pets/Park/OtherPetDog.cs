/*
 * Replays another player's dog from server updates. UpdateData stores each update through the base
 * class and passes it to remoteMotion; the base OnFrame then calls rotate and move, which advance
 * the dog from that motion. Neither moves the dog while synchronization is paused, so
 * ContinueSyncWithService restarts the motion from the place where the dog stands.
 */
using DefProto;

namespace Client;

/// <summary>
/// Another player's dog in the park. The server sends its position several times a second, and the movement in between is estimated.
/// </summary>
public sealed class OtherPetDog : ParkPetDogBase
{
    private readonly RemoteMotion remoteMotion = new();

    /// <summary>The uid of the player whom the dog follows.</summary>
    [NotASetting]
    public long playerId { get; set; }

    public override void UpdateData(SCPetUpdate update)
    {
        base.UpdateData(update);
        // The stored values are used because an update may lack a position, in which case the last
        // known one still applies.
        if (update.Transform is not null && syncWithService)
            remoteMotion.ApplyUpdate(
                m_PetDogUpdateData.position, m_PetDogUpdateData.rotation, m_PetDogUpdateData.speed, m_PetDogUpdateData.speedV);
        if (update.ActionId != NoAction) PlayParkAction(update.ActionId);
    }

    public override void ContinueSyncWithService()
    {
        base.ContinueSyncWithService();
        remoteMotion.Begin(Transform.LocalPosition);
    }

    public override void ForceSetPosition(Vector3 position)
    {
        base.ForceSetPosition(position);
        m_PetDogUpdateData.position = position;
        remoteMotion.Begin(position);
    }

    protected override void rotate()
    {
        if (syncWithService && remoteMotion.IsTurning)
            Transform.LocalRotation = remoteMotion.Turn(Transform.LocalRotation, World.Time.Delta);
    }

    protected override void move()
    {
        if (skipMoveUpdate)
        {
            skipMoveUpdate = false;
            return;
        }
        if (!syncWithService) return;
        // The frame in which the motion ends still passes this check, since _speed isn't 0 yet,
        // and so resets the speed and ends the run animation.
        if (!remoteMotion.IsMoving && _speed == 0 && remoteMotion.IsOnFeet
            && Maths.AreClose(Transform.LocalPosition, m_PetDogUpdateData.position))
            return;
        remoteMotion.Walk(_controller, _verticalVelocity, World.Time.Delta);
        _speed = remoteMotion.IsMoving ? m_PetDogUpdateData.speed : 0;
        PlayRunAnim(_speed > 0, false);
    }
}
