using System.Numerics;

namespace Engine;

/// <summary>The place where a player or resident is standing, used to keep people from blocking each other's view.</summary>
/// <param name="Facing">The direction in which the person is looking.</param>
/// <param name="HasCamera">Whether a camera follows the person from behind.</param>
public readonly record struct StandingPerson(Vector3 Place, Vector3 Facing = default, bool HasCamera = false)
{
    /// <summary>The distance from a player to the camera behind them, in units.</summary>
    private const float Eyes = 6;

    /// <summary>How far a person must be from someone's line of sight so as not to block it, in units.</summary>
    private const float MinSightDistance = 0.58f;

    /// <summary>The largest distance from a camera at which people can hide each other, in units.</summary>
    internal const float MaxHidingDistance = 12;

    /// <summary>The distance behind a player at which another person starts to block the player's camera, in units.</summary>
    private const float MinBlockingDistance = 1.2f;

    /// <summary>Half the width of the camera's view at a distance of one unit.</summary>
    private const float HalfViewWidth = 0.8f;

    /// <summary>Returns whether someone at this place would stand between the player and the player's camera.</summary>
    public bool IsCameraBlockedBy(Vector3 otherPlace)
    {
        var way = otherPlace - Place;
        var behind = -Vector3.Dot(way, Facing);
        return HasCamera && MathF.Abs(way.Y) < StandingPlaces.Room && behind is > MinBlockingDistance and < Eyes
            && (way + Facing * behind).Length() < (Eyes - behind) * HalfViewWidth;
    }

    /// <summary>Returns whether the player or someone at this place would hide the other from the player's camera.</summary>
    internal bool OverlapsInView(Vector3 otherPlace) => DoOverlapInView(Place, otherPlace);

    /// <summary>Returns whether the player and someone at this place would hide each other if the player turned by 90 degrees.</summary>
    internal bool OverlapsInViewAfterTurning(Vector3 otherPlace) =>
        (this with { Facing = Vector3.Cross(Facing, Vector3.UnitY) }).OverlapsInView(otherPlace);

    /// <summary>Returns whether someone at one of these places would hide someone at the other from the player's camera.</summary>
    internal bool DoOverlapInView(Vector3 firstPlace, Vector3 secondPlace)
    {
        if (!HasCamera || MathF.Abs(firstPlace.Y - secondPlace.Y) > StandingPlaces.Room) return false;
        var eyes = Place - Facing * Eyes;
        var (near, far) = ((firstPlace - eyes) with { Y = 0 }, (secondPlace - eyes) with { Y = 0 });
        if (near.LengthSquared() > far.LengthSquared()) (near, far) = (far, near);
        return Vector3.Dot(near, Facing) > 0 && Vector3.Dot(far, Facing) < MaxHidingDistance
            && Vector3.Cross(near, Vector3.Normalize(far)).Length() < MinSightDistance;
    }
}
