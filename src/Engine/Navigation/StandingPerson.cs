using System.Numerics;

namespace Engine;

/// <summary>Somebody who stands among others, or is about to.</summary>
/// <param name="Ahead">Which way they look.</param>
/// <param name="Watches">They see from behind their own back: what stands there hides everything from them.</param>
public readonly record struct StandingPerson(Vector3 Place, Vector3 Ahead = default, bool Watches = false)
{
    /// <summary>From so far behind them players look at what is before them.</summary>
    private const float Eyes = 6;

    /// <summary>Whoever stands farther aside from where they look past somebody neither hides nor is hidden.</summary>
    private const float Width = 0.58f;

    /// <summary>Beyond that one sees people over each other's heads.</summary>
    internal const float Farthest = 12;

    /// <summary>Whoever stands so far behind them is much nearer to their eyes, and larger than they are.</summary>
    private const float AtHeels = 1.2f;

    /// <summary>Half of what they see from side to side, as a share of the distance.</summary>
    private const float View = 0.8f;

    /// <summary>Whether somebody at a place would take up a good part of what they see, also without hiding them.</summary>
    public bool IsCrowdedBy(Vector3 place)
    {
        var way = place - Place;
        var behind = -Vector3.Dot(way, Ahead);
        return Watches && MathF.Abs(way.Y) < StandingPlaces.Room && behind is > AtHeels and < Eyes
            && (way + Ahead * behind).Length() < (Eyes - behind) * View;
    }

    /// <summary>Whether somebody at a place would hide this one from their own eyes, or be hidden by their back.</summary>
    internal bool IsHiddenBy(Vector3 place) => SeesInLine(Place, place);

    /// <summary>Whether that will be so as soon as this one turns to a side.</summary>
    internal bool IsHiddenFromSide(Vector3 place) => (this with { Ahead = Vector3.Cross(Ahead, Vector3.UnitY) }).IsHiddenBy(place);

    /// <summary>Whether of two who stand there, one hides the other from this one's eyes.</summary>
    internal bool SeesInLine(Vector3 one, Vector3 other)
    {
        if (!Watches || MathF.Abs(one.Y - other.Y) > StandingPlaces.Room) return false;
        var eyes = Place - Ahead * Eyes;
        var (near, far) = ((one - eyes) with { Y = 0 }, (other - eyes) with { Y = 0 });
        if (near.LengthSquared() > far.LengthSquared()) (near, far) = (far, near);
        return Vector3.Dot(near, Ahead) > 0 && Vector3.Dot(far, Ahead) < Farthest
            && Vector3.Cross(near, Vector3.Normalize(far)).Length() < Width;
    }
}
