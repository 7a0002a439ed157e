/*
 * Turns words such as "top wide" into fractions of the parent's size, from 0 at the left or bottom
 * to 1 at the right or top. Parsing starts at the center and applies the words in order, each axis
 * separately.
 */
using System.Numerics;

namespace Engine;

/// <summary>
/// Where a UI rectangle is attached to its parent, such as "top right" or "center". "wide", "tall" and "fill" also stretch it to the
/// parent's width, height or both.
/// </summary>
public readonly record struct Anchor(Vector2 Min, Vector2 Max, Vector2 Pivot) : IParsable<Anchor>
{
    public static Anchor Center { get; } = new(new Vector2(0.5f), new Vector2(0.5f), new Vector2(0.5f));

    public static Anchor Fill { get; } = new(Vector2.Zero, Vector2.One, new Vector2(0.5f));

    public static Anchor Parse(string text, IFormatProvider? provider) =>
        TryParse(text, provider, out var anchor) ? anchor : throw new FormatException($"\"{text}\" is no anchor.");

    public static bool TryParse(string? text, IFormatProvider? provider, out Anchor result)
    {
        // An axis that no word mentions stays centered, so "top" gives 0.5 for X and 1 for Y.
        result = Center;
        foreach (var word in (text ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            switch (word)
            {
                // Changes nothing, so "left center" equals "left".
                case "center": break;
                case "left": result = result.WithX(0, 0); break;
                case "right": result = result.WithX(1, 1); break;
                case "bottom": result = result.WithY(0, 0); break;
                case "top": result = result.WithY(1, 1); break;
                case "wide": result = result.WithX(0, 1); break;
                case "tall": result = result.WithY(0, 1); break;
                // Replaces both axes, including what earlier words set.
                case "fill": result = Fill; break;
                default: return false;
            }
        }
        // Empty text succeeds as the center, but null fails.
        return text is not null;
    }

    /// <summary>
    /// The pivot is the middle of the range: 1 for "right", which keeps the rectangle's right edge
    /// on the parent's, and 0.5 for "wide".
    /// </summary>
    private Anchor WithX(float min, float max) => new(Min with { X = min }, Max with { X = max }, Pivot with { X = (min + max) / 2 });

    private Anchor WithY(float min, float max) => new(Min with { Y = min }, Max with { Y = max }, Pivot with { Y = (min + max) / 2 });
}
