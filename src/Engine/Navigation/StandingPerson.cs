using System.Numerics;

namespace Engine;

/// <summary>Where a player or resident stands and looks. It is used to keep people out of each other's view.</summary>
/// <param name="Facing">The direction in which the person looks.</param>
/// <param name="HasCamera">Whether a camera follows the person from behind.</param>
public readonly record struct StandingPerson(Vector3 Place, Vector3 Facing = default, bool HasCamera = false)
{
    /// <summary>The distance from a player to the camera behind them, in units.</summary>
    private const float Eyes = 6;

    /// <summary>The smallest distance between a person and a line of sight that they don't block, in units.</summary>
    private const float MinSightDistance = 0.58f;

    /// <summary>The largest distance from a camera at which people can hide each other, in units.</summary>
    internal const float MaxHidingDistance = 12;

    /// <summary>The distance behind a player at which another person starts to block the player's camera, in units.</summary>
    private const float MinBlockingDistance = 1.2f;

    /// <summary>Half the width of what a camera sees at a distance of one unit.</summary>
    private const float HalfViewWidth = 0.8f;

    /// <summary>Returns whether someone at this place would stand between the player and the player's camera.</summary>
    public bool IsCameraBlockedBy(Vector3 place)
    {
        var way = place - Place;
        var behind = -Vector3.Dot(way, Facing);
        return HasCamera && MathF.Abs(way.Y) < StandingPlaces.Room && behind is > MinBlockingDistance and < Eyes
            && (way + Facing * behind).Length() < (Eyes - behind) * HalfViewWidth;
    }

    /// <summary>Returns whether the player or someone at this place would hide the other from the player's camera.</summary>
    internal bool IsHiddenBy(Vector3 place) => AreAlignedInView(Place, place);

    /// <summary>Returns whether the player and someone at this place would hide each other if the player turned by 90 degrees.</summary>
    internal bool IsHiddenAfterTurning(Vector3 place) => (this with { Facing = Vector3.Cross(Facing, Vector3.UnitY) }).IsHiddenBy(place);

    /// <summary>Returns whether someone at one of these places would hide someone at the other from the player's camera.</summary>
    internal bool AreAlignedInView(Vector3 first, Vector3 second)
    {
        if (!HasCamera || MathF.Abs(first.Y - second.Y) > StandingPlaces.Room) return false;
        var eyes = Place - Facing * Eyes;
        var (near, far) = ((first - eyes) with { Y = 0 }, (second - eyes) with { Y = 0 });
        if (near.LengthSquared() > far.LengthSquared()) (near, far) = (far, near);
        return Vector3.Dot(near, Facing) > 0 && Vector3.Dot(far, Facing) < MaxHidingDistance
            && Vector3.Cross(near, Vector3.Normalize(far)).Length() < MinSightDistance;
    }
}
