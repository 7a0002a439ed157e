using System.Numerics;

namespace Engine;

/// <summary>Somebody who stands among others, or is about to.</summary>
/// <param name="Ahead">Which way they look.</param>
/// <param name="Watches">They see from behind their own back: what stands there hides everything from them.</param>
public readonly record struct Stander(Vector3 Place, Vector3 Ahead = default, bool Watches = false)
{
    /// <summary>From so far behind them players look at what is before them.</summary>
    private const float Eyes = 6;

    /// <summary>Whoever stands farther aside hides nothing.</summary>
    private const float Width = 0.55f;

    /// <summary>Whoever stands so far behind them is much nearer to their eyes, and larger than they are.</summary>
    private const float AtHeels = 1.2f;

    /// <summary>Half of what they see from side to side, as a share of the distance.</summary>
    private const float View = 0.8f;

    /// <summary>Whether somebody at a place would take up a good part of what they see, also without hiding them.</summary>
    public bool IsCrowdedBy(Vector3 place)
    {
        var way = place - Place;
        var behind = -Vector3.Dot(way, Ahead);
        return Watches && MathF.Abs(way.Y) < Standing.Room && behind is > AtHeels and < Eyes
            && (way + Ahead * behind).Length() < (Eyes - behind) * View;
    }

    /// <summary>Whether somebody at a place would stand in this one, or before their eyes.</summary>
    internal bool IsHiddenBy(Vector3 place)
    {
        var way = place - Place;
        var ahead = Vector3.Dot(way, Ahead);
        return Watches && MathF.Abs(way.Y) < Standing.Room && ahead is < Standing.Room and > -Eyes
            && (way - Ahead * ahead).Length() < Width;
    }
}
