using System.Numerics;

namespace Client;

/// <summary>How characters sit down and get up, on benches, rides and boats and at game boards.</summary>
public abstract partial class Player
{
    /// <summary>Where the character is visible. This differs from their real position on the way to a seat, and on the carousel.</summary>
    public Vector3 SeenPosition => Transform.Position + (avatarObject?.Get<AvatarObject>()?.OffsetFromPlayer ?? default);

    private protected (Vector3 Position, Quaternion Rotation)? FigurePose =>
        avatarObject is { } figure ? (figure.Transform.Position, figure.Transform.Rotation) : null;

    /// <summary>
    /// Puts the character on a seat, which carries them until they get up. Positions from the server are ignored meanwhile.
    /// </summary>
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
        // Keep the direction in which the character was sitting, so that other clients show it, too.
        ForceSetRotation(Transform.Angles.Y);
        if (exit is { } place)
        {
            // Stand beside a friend, because the character would otherwise block the view of the friend's camera.
            StandAt(FindStandingPlace(place));
            AnimateFigureFrom(from);
        }
        ContinueSyncWithService();
        SetPosture(SittingPose.Standing);
    }

    /// <summary>Returns the given position if it is free, or otherwise a free one nearby. Entrances of rides are left out.</summary>
    /// <param name="ahead">The direction in which people look there. The default is the character's own direction.</param>
    public Vector3 FindStandingPlace(Vector3 place, Vector3? ahead = null) => StandingPlaces.FindFreePlace(
        World.Navigation.Ground, place, ahead ?? Transform.Forward, FindStanders(), (int)(playerData.uid % 8), IsEntrance);

    /// <summary>Returns where all other people stand.</summary>
    /// <param name="friend">The player whom this one follows, or null. If two followers stand in the same spot, only one of them makes
    /// room. Otherwise, they would meet again.</param>
    internal List<StandingPerson> FindStanders(Player? friend = null)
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

    /// <summary>Returns whether the player would be asked about a ride at this position.</summary>
    internal virtual bool IsEntrance(Vector3 place) => false;

    /// <summary>
    /// The direction in which this player steps aside. It depends on the uid, so that players who step aside at the same time separate.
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
