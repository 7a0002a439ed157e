using System.Numerics;

namespace Client;

/// <summary>Sitting down and getting up: the same on every bench, ride, board and boat.</summary>
public abstract partial class Player
{
    private protected const float Room = 1;

    /// <summary>Where the character is seen, also on the way to a seat.</summary>
    public Vector3 SeenPosition => Transform.Position + (avatarObject?.Get<AvatarObject>()?.Behind ?? default);

    private protected (Vector3 Position, Quaternion Rotation)? FigurePlace =>
        avatarObject is { } figure ? (figure.Transform.Position, figure.Transform.Rotation) : null;

    /// <summary>Sits down on something that carries the player. The server does not move them until they get up.</summary>
    public void SitDown(Transform seat, Posture posture = Posture.Sitting)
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
            StandAt(FindRoom(place, this is SelfPlayer ? Transform.Forward : default));
            ShowWayFrom(from);
        }
        ContinueSyncWithService();
        Take(Posture.Standing);
    }

    /// <summary>
    /// A place to stand, or one beside it: those who come to one place don't stand in each other but abreast, as far as there is room,
    /// and so not before each other's camera.
    /// </summary>
    /// <param name="ahead">Where they all look; without it, where this one does.</param>
    public Vector3 FindRoom(Vector3 place, Vector3? ahead = null)
    {
        if (IsRoomAt(place)) return place;
        var view = ahead ?? Transform.Forward;
        foreach (var side in Enumerable.Range(0, 8).Select(Side).OrderBy(side => MathF.Round(Math.Abs(Vector3.Dot(side, view)), 1)))
        {
            var beside = place + side * Room;
            if (!IsRoomAt(beside) || IsEntrance(beside)) continue;
            // Only where one can walk to: beyond the shore of the lake they would be locked in.
            if (World.Navigation.FindNearest(beside, Room / 4, out var ground) && World.Navigation.FindPath(place, ground, [])) return ground;
        }
        return place;
    }

    /// <summary>Whether nobody else stands there.</summary>
    protected bool IsRoomAt(Vector3 place) => FindWhoIsAt(place) is null;

    private protected Player? FindWhoIsAt(Vector3 place) =>
        GameManager.Instance.OtherPlayers.Values.Append<Player?>(GameManager.Instance.selfPlayer)
            .FirstOrDefault(other => other.IsAlive() && other != this && Vector3.Distance(other.Transform.Position, place) < Room / 2);

    /// <summary>Whether the player would be asked something there.</summary>
    private protected virtual bool IsEntrance(Vector3 place) => false;

    /// <summary>One of eight sides. Everybody begins with their own, so that those who go aside at once part.</summary>
    private protected Vector3 Side(int eighth)
    {
        var (z, x) = MathF.SinCos((playerData.uid % 8 + eighth) * MathF.PI / 4);
        return new Vector3(x, 0, z);
    }

    protected virtual void StandAt(Vector3 place) => setPosition(place);

    private protected void ShowWayFrom((Vector3 Position, Quaternion Rotation)? from)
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
