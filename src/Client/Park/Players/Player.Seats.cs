using System.Numerics;

namespace Client;

/// <summary>Sitting down and getting up: the same on every bench, ride, board and boat.</summary>
public abstract partial class Player
{
    /// <summary>Where the character is seen, also on the way to a seat and on the carousel.</summary>
    public Vector3 SeenPosition => Transform.Position + (avatarObject?.Get<AvatarObject>()?.Behind ?? default);

    private protected (Vector3 Position, Quaternion Rotation)? FigurePlace =>
        avatarObject is { } figure ? (figure.Transform.Position, figure.Transform.Rotation) : null;

    /// <summary>Sits down on something that carries the player. The server does not move them until they get up.</summary>
    public void SitDown(Transform seat, SittingPose posture = SittingPose.Sitting)
    {
        var from = FigurePlace;
        PauseSyncWithService();
        (this as SelfPlayer)?.ClearTarget();
        SetHangingPoint(seat);
        ShowWayFrom(from);
        Take(posture);
    }

    /// <param name="exit">Where they stand then; without it, where they are.</param>
    public void GetUp(Vector3? exit = null)
    {
        var from = FigurePlace;
        ClearHangingPoint();
        // For everybody else as well, they look where they looked as they sat.
        ForceSetRotation(Transform.Angles.Y);
        if (exit is { } place)
        {
            // Abreast of a friend, not before their camera. Everybody else is soon where they have put themselves.
            StandAt(FindStandingPlace(place));
            ShowWayFrom(from);
        }
        ContinueSyncWithService();
        Take(SittingPose.Standing);
    }

    /// <summary>A place to stand, or the nearest beside it where nobody stands or would be asked something.</summary>
    /// <param name="ahead">Where all look who come there; without it, where this one does.</param>
    public Vector3 FindStandingPlace(Vector3 place, Vector3? ahead = null) => StandingPlaces.FindNear(
        World.Navigation.Ground, place, ahead ?? Transform.Forward, FindStanders(), (int)(playerData.uid % 8), IsEntrance);

    /// <summary>
    /// All others, as they stand there. Of two who have come to one friend and stand in one spot, only the newer player sees the other in
    /// their way: both would go aside, and meet again.
    /// </summary>
    internal List<StandingPerson> FindStanders(Player? friend = null)
    {
        var all = new List<StandingPerson>();
        foreach (var other in GameManager.Instance.OtherPlayers.Values.Append<Player?>(GameManager.Instance.selfPlayer))
        {
            if (!other.IsAlive() || other == this || other == friend) continue;
            var place = other.Transform.Position;
            if (friend is null || other.playerData.uid < playerData.uid
                || Vector3.Distance(place, Transform.Position) > StandingPlaces.Room / 2)
                all.Add(new StandingPerson(place, other.Transform.Forward));
        }
        return all;
    }

    /// <summary>Whether the player would be asked something there.</summary>
    internal virtual bool IsEntrance(Vector3 place) => false;

    /// <summary>Everybody has a side of their own, so that those who go aside at once part.</summary>
    private protected Vector3 Side => Vector3.Transform(Vector3.UnitX, Angle.Yaw(playerData.uid % 8 * 45));

    protected virtual void StandAt(Vector3 place) => setPosition(place);

    private protected void ShowWayFrom((Vector3 Position, Quaternion Rotation)? from)
    {
        if (from is { } way) avatarObject?.Get<AvatarObject>()?.ComeFrom(way.Position, way.Rotation);
    }

    private void Take(SittingPose posture)
    {
        if (isSitDown || posture == SittingPose.Sitting) PlaySitDownAnimation(posture == SittingPose.Sitting);
        if (isRideHorse || posture == SittingPose.Riding) PlayRideAnimation(posture == SittingPose.Riding);
        if (m_IsLie || posture == SittingPose.Lying) PlayLieAnimation(posture == SittingPose.Lying);
    }
}
