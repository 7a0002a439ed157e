/*
 * Stages of a touch, where a held one is Stationary in frames without movement.
 */
namespace Engine;

public enum TouchPhase
{
    Began,
    Moved,
    Stationary,
    Ended,
}
