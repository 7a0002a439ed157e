/*
 * Moves this object towards the reference object's position in each step with damping, and stands
 * still while the reference is missing or dead.
 */
using System.Numerics;

namespace Client;

public sealed class PositionFollower : Component
{
    public float SmoothTime = 0.03f;

    /// <summary>
    /// SmoothDamp reads and updates this speed in each call, so it must persist between steps.
    /// </summary>
    private Vector3 velocity;

    [NotASetting]
    public Transform? reference;

    protected override void OnStep()
    {
        if (reference is { Object.IsAlive: true })
            Transform.Position = Maths.SmoothDamp(Transform.Position, reference.Position, ref velocity, SmoothTime, World.Time.Delta);
    }
}
