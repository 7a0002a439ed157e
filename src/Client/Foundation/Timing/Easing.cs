/*
 * Turns the elapsed share t of a movement into the share of the distance covered. GetDistanceShare
 * picks the curve by TweenType, computes short formulas in place and leaves the rest to private
 * helpers. Nothing is stored between calls. Callers should keep t within 0 to 1, as only the
 * elastic curves clamp it.
 */
namespace SimpleTweenFramework;

/// <summary>Functions for movements that speed up, slow down or bounce.</summary>
public static class Easing
{
    private const float Back = 1.70158f;
    /// <summary>
    /// Larger than Back because the in-out curve halves each swing. Both overshoot by about 10% of
    /// the distance.
    /// </summary>
    private const float BackInOut = 2.5949094f;

    /// <summary>
    /// Unlisted types move linearly. In-out curves mirror their first half: EaseInOutQuad gives
    /// 0.125 at 0.25 and 0.875 at 0.75.
    /// </summary>
    public static float GetDistanceShare(TweenType type, float t) => type switch
    {
        TweenType.EaseInQuad => t * t,
        TweenType.EaseOutQuad => (2 - t) * t,
        TweenType.EaseInOutQuad => t < 0.5f ? 2 * t * t : (4 - 2 * t) * t - 1,
        TweenType.EaseInCubic => t * t * t,
        TweenType.EaseOutCubic => Cube(t - 1) + 1,
        TweenType.EaseInOutCubic => t < 0.5f ? 4 * t * t * t : 1 - 4 * Cube(1 - t),
        TweenType.EaseInBounce => 1 - EaseOutBounce(1 - t),
        TweenType.EaseOutBounce => EaseOutBounce(t),
        TweenType.EaseInOutBounce => t < 0.5f ? (1 - EaseOutBounce(1 - 2 * t)) * 0.5f : (EaseOutBounce(2 * t - 1) + 1) * 0.5f,
        TweenType.EaseInElastic => t <= 0 ? 0 : t >= 1 ? 1 : -MathF.Pow(2, 10 * t - 10) * MathF.Sin((10 * t - 10.75f) * MathF.Tau / 3),
        TweenType.EaseOutElastic => t <= 0 ? 0 : t >= 1 ? 1 : MathF.Pow(2, -10 * t) * MathF.Sin((10 * t - 0.75f) * MathF.Tau / 3) + 1,
        TweenType.EaseInOutElastic => EaseInOutElastic(t),
        TweenType.EaseInBack => t * t * ((Back + 1) * t - Back),
        TweenType.EaseOutBack => (t - 1) * (t - 1) * ((Back + 1) * (t - 1) + Back) + 1,
        TweenType.EaseInOutBack => EaseInOutBack(t),
        _ => t,
    };

    private static float Cube(float x) => x * x * x;

    /// <summary>
    /// Four parabolas meet at 1, the moments of impact, and dip to 0.75, 0.9375 and 0.984375
    /// between them.
    /// </summary>
    private static float EaseOutBounce(float x)
    {
        const float Strength = 7.5625f;
        if (x < 1 / 2.75f) return Strength * x * x;
        if (x < 2 / 2.75f) return Strength * (x - 1.5f / 2.75f) * (x - 1.5f / 2.75f) + 0.75f;
        if (x < 2.5 / 2.75) return Strength * (x - 2.25f / 2.75f) * (x - 2.25f / 2.75f) + 0.9375f;
        return Strength * (x - 2.625f / 2.75f) * (x - 2.625f / 2.75f) + 0.984375f;
    }

    private static float EaseInOutElastic(float x)
    {
        if (x <= 0) return 0;
        if (x >= 1) return 1;
        // At x = 0.5 the sine is -1, so both branches give 0.5 and join without a jump.
        var wave = MathF.Sin((20 * x - 11.125f) * MathF.Tau / 4.5f);
        return x < 0.5f ? -0.5f * MathF.Pow(2, 20 * x - 10) * wave : 0.5f * MathF.Pow(2, 10 - 20 * x) * wave + 1;
    }

    private static float EaseInOutBack(float x)
    {
        if (x < 0.5f) return 2 * x * x * (2 * (BackInOut + 1) * x - BackInOut);
        var y = x - 1;
        return 2 * y * y * (2 * (BackInOut + 1) * y + BackInOut) + 1;
    }
}
