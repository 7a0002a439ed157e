using System.Numerics;

namespace Client;

/// <summary>Sitting down and getting up: the same on every bench, ride, board and boat.</summary>
public abstract partial class Player
{
    /// <summary>Where the character is seen, also on the way to a seat.</summary>
    public Vector3 SeenPosition => Transform.Position + (avatarObject?.Get<AvatarObject>()?.Behind ?? default);

    private (Vector3 Position, Quaternion Rotation)? FigurePlace => avatarObject is { } figure ? (figure.Transform.Position, figure.Transform.Rotation) : null;

    /// <summary>Sits down on something that carries the player. The server does not move them until they get up.</summary>
    public void SitDown(Transform seat, Posture posture = Posture.Sitting)
    {
        var from = FigurePlace;
        PauseSyncWithService();
        SetHangingPoint(seat);
        ShowWayFrom(from);
        Take(posture);
    }

    /// <param name="exit">Where they stand then; without it, where they are.</param>
    public void GetUp(Vector3? exit = null)
    {
        var from = FigurePlace;
        ClearHangingPoint();
        if (exit is { } place)
        {
            StandAt(place);
            ShowWayFrom(from);
        }
        ContinueSyncWithService();
        Take(Posture.Standing);
    }

    protected virtual void StandAt(Vector3 place) => setPosition(place);

    private void ShowWayFrom((Vector3 Position, Quaternion Rotation)? from)
    {
        if (from is { } way) avatarObject?.Get<AvatarObject>()?.ComeFrom(way.Position, way.Rotation);
    }

    private void Take(Posture posture)
    {
        if (isSitDown || posture == Posture.Sitting) PlaySitDownAnimation(posture == Posture.Sitting);
        if (isRideHorse || posture == Posture.Riding) PlayRideAnimation(posture == Posture.Riding);
        if (m_IsLie || posture == Posture.Lying) PlayLieAnimation(posture == Posture.Lying);
    }
}
