/*
 * Labels a tween as heading for a fixed point or following an object.
 */
namespace SimpleTweenFramework;

public enum TweenAction
{
    NONE,
    MOVE,
    FOLLOW,
}
