using System.Numerics;

namespace Client;

/// <summary>Lets characters sit down and get up, for example on benches and rides.</summary>
public abstract partial class Player
{
    /// <summary>Where the character is visible. This differs from their real position on the way to a seat, and on the carousel.</summary>
    public Vector3 SeenPosition => Transform.Position + (avatarObject?.Get<AvatarObject>()?.OffsetFromPlayer ?? default);

    private protected (Vector3 Position, Quaternion Rotation)? FigurePose =>
        avatarObject is { } figure ? (figure.Transform.Position, figure.Transform.Rotation) : null;

    /// <summary>Puts the character on a seat, which carries them until they get up.</summary>
    public void SitDown(Transform seat, SittingPose posture = SittingPose.Sitting)
    {
        var from = FigurePose;
        PauseSyncWithService();
        (this as SelfPlayer)?.ClearTarget();
        SetHangingPoint(seat);
        AnimateFigureFrom(from);
        SetPosture(posture);
    }

    /// <param name="exit">Where the character stands afterwards, or null for their current position.</param>
    public void GetUp(Vector3? exit = null)
    {
        var from = FigurePose;
        ClearHangingPoint();
        // Store the direction in which the character sat, because other clients receive the stored direction.
        ForceSetRotation(Transform.Angles.Y);
        if (exit is { } place)
        {
            // If someone already stands at the exit, stand beside them. Otherwise, the character would block the view of their camera.
            StandAt(FindStandingPlace(place));
            AnimateFigureFrom(from);
        }
        ContinueSyncWithService();
        SetPosture(SittingPose.Standing);
    }

    /// <summary>Returns the given position, or a free one nearby if someone is already standing there.</summary>
    /// <param name="ahead">The direction that players face at this position. The default is the character's own direction.</param>
    public Vector3 FindStandingPlace(Vector3 place, Vector3? ahead = null) => StandingPlaces.FindFreePlace(
        World.Navigation.Ground, place, ahead ?? Transform.Forward, FindStandingPeople(), (int)(playerData.uid % 8), IsRideEntrance);

    /// <summary>Returns where all other players and residents are standing.</summary>
    /// <param name="friend">The player whom this one is following, or null. If two followers stand in the same spot, only the one with the
    /// higher uid makes room.</param>
    internal List<StandingPerson> FindStandingPeople(Player? friend = null)
    {
        var standers = new List<StandingPerson>();
        foreach (var other in GameManager.Instance.OtherPlayers.Values.Append<Player?>(GameManager.Instance.selfPlayer))
        {
            if (!other.IsAlive() || other == this || other == friend) continue;
            var place = other.Transform.Position;
            if (friend is null || other.playerData.uid < playerData.uid
                || Vector3.Distance(place, Transform.Position) > StandingPlaces.Room / 2)
                standers.Add(new StandingPerson(place, other.Transform.Forward));
        }
        return standers;
    }

    /// <summary>Returns whether a position is at the entrance of a ride, where the game asks players whether they want to ride.</summary>
    internal virtual bool IsRideEntrance(Vector3 place) => false;

    /// <summary>
    /// The direction in which this player steps aside. It depends on the uid, so that two players usually step aside in different
    /// directions.
    /// </summary>
    private protected Vector3 StepAsideDirection => Vector3.Transform(Vector3.UnitX, Angle.YawToRotation(playerData.uid % 8 * 45));

    protected virtual void StandAt(Vector3 place) => setPosition(place);

    private protected void AnimateFigureFrom((Vector3 Position, Quaternion Rotation)? start)
    {
        if (start is { } way) avatarObject?.Get<AvatarObject>()?.AnimateFrom(way.Position, way.Rotation);
    }

    private void SetPosture(SittingPose posture)
    {
        if (isSitDown || posture == SittingPose.Sitting) PlaySitDownAnimation(posture == SittingPose.Sitting);
        if (isRideHorse || posture == SittingPose.Riding) PlayRideAnimation(posture == SittingPose.Riding);
        if (m_IsLie || posture == SittingPose.Lying) PlayLieAnimation(posture == SittingPose.Lying);
    }
}
