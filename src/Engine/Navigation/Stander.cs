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

    /// <summary>Whether somebody at a place would stand in this one, or before their eyes.</summary>
    internal bool IsHiddenBy(Vector3 place)
    {
        var way = place - Place;
        var ahead = Vector3.Dot(way, Ahead);
        return Watches && MathF.Abs(way.Y) < Standing.Room && ahead is < Standing.Room and > -Eyes
            && (way - Ahead * ahead).Length() < Width;
    }
}
