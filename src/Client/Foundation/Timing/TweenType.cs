/*
 * Selects the easing curve by which SimpleTweenData turns the share of elapsed time into the share
 * of distance.
 */
namespace SimpleTweenFramework;

public enum TweenType
{
    NONE,
    EaseInQuad,
    EaseOutQuad,
    EaseInOutQuad,
    EaseInCubic,
    EaseOutCubic,
    EaseInOutCubic,
    EaseInBounce,
    EaseOutBounce,
    EaseInOutBounce,
    EaseInElastic,
    EaseOutElastic,
    EaseInOutElastic,
    EaseInBack,
    EaseOutBack,
    EaseInOutBack,
}
