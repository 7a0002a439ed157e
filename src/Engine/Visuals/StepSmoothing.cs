using System.Numerics;

namespace Engine;

/// <summary>
/// Makes an object move smoothly at any frame rate, by drawing it between its positions in the last two physics steps. OnStep and OnFrame
/// still see its real position.
/// </summary>
[RunsAt(int.MinValue)]
public sealed class StepSmoothing : Component
{
    private Pose before;
    private Pose stepped;
    private Pose drawn;
    private bool isDrawn;

    /// <summary>
    /// An object that moves farther than this in one physics step, in units, jumps to its new position instead of gliding there.
    /// </summary>
    public float Jump { get; set; } = 1;

    internal void ShowSmoothPose(float stepProgress)
    {
        stepped = Pose.FromTransform(Transform);
        if (Vector3.DistanceSquared(before.Position, stepped.Position) > Jump * Jump) before = stepped;
        // Don't move a resting object at all, because rounding errors would make it tremble.
        if (before == stepped) return;
        drawn = new Pose(
            Vector3.Lerp(before.Position, stepped.Position, stepProgress),
            Quaternion.Slerp(before.Rotation, stepped.Rotation, stepProgress));
        drawn.ApplyTo(Transform);
        isDrawn = true;
    }

    internal void RestoreRealPose()
    {
        // If other code has moved the object since it was drawn, keep the new position.
        if (isDrawn && Pose.FromTransform(Transform) == drawn) stepped.ApplyTo(Transform);
        isDrawn = false;
    }

    protected override void OnEnable()
    {
        before = Pose.FromTransform(Transform);
        isDrawn = false;
        World.Visuals.Add(this);
    }

    protected override void OnDisable()
    {
        RestoreRealPose();
        World.Visuals.Remove(this);
    }

    /// <summary>Remembers the old position. This component runs first in each physics step, before anything moves the object.</summary>
    protected override void OnStep() => before = Pose.FromTransform(Transform);

    /// <summary>A position and a rotation, relative to the parent.</summary>
    private readonly record struct Pose(Vector3 Position, Quaternion Rotation)
    {
        public static Pose FromTransform(Transform transform) => new(transform.LocalPosition, transform.LocalRotation);

        public void ApplyTo(Transform transform)
        {
            transform.LocalPosition = Position;
            transform.LocalRotation = Rotation;
        }
    }
}
