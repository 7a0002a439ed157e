namespace SimpleTweenFramework;

/// <summary>
/// Functions that make a movement speed up, slow down or bounce. They turn the elapsed share of the time into a share of the distance.
/// </summary>
public static class Easing
{
    private const float Back = 1.70158f;
    private const float BackInOut = 2.5949094f;

    public static float At(TweenType type, float x) => type switch
    {
        TweenType.EaseInQuad => x * x,
        TweenType.EaseOutQuad => (2 - x) * x,
        TweenType.EaseInOutQuad => x < 0.5f ? 2 * x * x : (4 - 2 * x) * x - 1,
        TweenType.EaseInCubic => x * x * x,
        TweenType.EaseOutCubic => Cube(x - 1) + 1,
        TweenType.EaseInOutCubic => x < 0.5f ? 4 * x * x * x : 1 - 4 * Cube(1 - x),
        TweenType.EaseInBounce => 1 - OutBounce(1 - x),
        TweenType.EaseOutBounce => OutBounce(x),
        TweenType.EaseInOutBounce => x < 0.5f ? (1 - OutBounce(1 - 2 * x)) * 0.5f : (OutBounce(2 * x - 1) + 1) * 0.5f,
        TweenType.EaseInElastic => x <= 0 ? 0 : x >= 1 ? 1 : -MathF.Pow(2, 10 * x - 10) * MathF.Sin((10 * x - 10.75f) * MathF.Tau / 3),
        TweenType.EaseOutElastic => x <= 0 ? 0 : x >= 1 ? 1 : MathF.Pow(2, -10 * x) * MathF.Sin((10 * x - 0.75f) * MathF.Tau / 3) + 1,
        TweenType.EaseInOutElastic => InOutElastic(x),
        TweenType.EaseInBack => x * x * ((Back + 1) * x - Back),
        TweenType.EaseOutBack => (x - 1) * (x - 1) * ((Back + 1) * (x - 1) + Back) + 1,
        TweenType.EaseInOutBack => InOutBack(x),
        _ => x,
    };

    private static float Cube(float x) => x * x * x;

    private static float OutBounce(float x)
    {
        const float Strength = 7.5625f;
        if (x < 1 / 2.75f) return Strength * x * x;
        if (x < 2 / 2.75f) return Strength * (x - 1.5f / 2.75f) * (x - 1.5f / 2.75f) + 0.75f;
        if (x < 2.5 / 2.75) return Strength * (x - 2.25f / 2.75f) * (x - 2.25f / 2.75f) + 0.9375f;
        return Strength * (x - 2.625f / 2.75f) * (x - 2.625f / 2.75f) + 0.984375f;
    }

    private static float InOutElastic(float x)
    {
        if (x <= 0) return 0;
        if (x >= 1) return 1;
        var wave = MathF.Sin((20 * x - 11.125f) * MathF.Tau / 4.5f);
        return x < 0.5f ? -0.5f * MathF.Pow(2, 20 * x - 10) * wave : 0.5f * MathF.Pow(2, 10 - 20 * x) * wave + 1;
    }

    private static float InOutBack(float x)
    {
        if (x < 0.5f) return 2 * x * x * (2 * (BackInOut + 1) * x - BackInOut);
        var y = x - 1;
        return 2 * y * y * (2 * (BackInOut + 1) * y + BackInOut) + 1;
    }
}
