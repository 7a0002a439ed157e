using System.Numerics;

namespace Engine;

/// <summary>A player or resident who stands somewhere. It is used to find places where people don't hide each other.</summary>
/// <param name="Facing">The direction in which they look.</param>
/// <param name="HasCamera">Whether a camera follows them from behind. Anyone between them and the camera blocks its view.</param>
public readonly record struct StandingPerson(Vector3 Place, Vector3 Facing = default, bool HasCamera = false)
{
    /// <summary>The distance from a player to the camera behind them, in units.</summary>
    private const float Eyes = 6;

    /// <summary>How far a person must be from the line of sight to someone else so as not to hide them, in units.</summary>
    private const float MinSightDistance = 0.58f;

    /// <summary>
    /// The distance from a camera beyond which people don't hide each other, in units. The camera looks over their heads.
    /// </summary>
    internal const float MaxHidingDistance = 12;

    /// <summary>The distance behind a player at which another person starts to block their camera, in units.</summary>
    private const float MinCrowdingDistance = 1.2f;

    /// <summary>Half the width of what the camera sees, as a fraction of the distance from it.</summary>
    private const float View = 0.8f;

    /// <summary>Returns whether a person at this place would fill much of the player's view, even without hiding anyone.</summary>
    public bool IsCrowdedBy(Vector3 place)
    {
        var way = place - Place;
        var behind = -Vector3.Dot(way, Facing);
        return HasCamera && MathF.Abs(way.Y) < StandingPlaces.Room && behind is > MinCrowdingDistance and < Eyes
            && (way + Facing * behind).Length() < (Eyes - behind) * View;
    }

    /// <summary>
    /// Returns whether a person at this place would hide the player from the player's own camera, or be hidden by the player.
    /// </summary>
    internal bool IsHiddenBy(Vector3 place) => AreAlignedInView(Place, place);

    /// <summary>
    /// Returns whether a person at this place and the player would hide each other after the player has turned to one side.
    /// </summary>
    internal bool IsHiddenAfterTurning(Vector3 place) => (this with { Facing = Vector3.Cross(Facing, Vector3.UnitY) }).IsHiddenBy(place);

    /// <summary>Returns whether one of two people hides the other from this player's camera.</summary>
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
