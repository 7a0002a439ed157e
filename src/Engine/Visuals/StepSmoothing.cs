using System.Numerics;

namespace Engine;

/// <summary>
/// For an object that is moved in physics steps: from the after-frame hooks on, it stands between its last two poses, so
/// that it glides at any frame rate. Steps and frame hooks meet its true pose.
/// </summary>
[RunsAt(int.MinValue)]
public sealed class StepSmoothing : Component
{
    private Pose before;
    private Pose stepped;
    private Pose drawn;
    private bool isDrawn;

    /// <summary>What moves further than this within one step was put there and does not glide.</summary>
    public float Jump { get; set; } = 1;

    internal void TakeDrawnPose(float share)
    {
        stepped = Pose.Of(Transform);
        if (Vector3.DistanceSquared(before.Position, stepped.Position) > Jump * Jump) before = stepped;
        // What rests is not moved, not even by a rounding error.
        if (before == stepped) return;
        drawn = new Pose(
            Vector3.Lerp(before.Position, stepped.Position, share),
            Quaternion.Slerp(before.Rotation, stepped.Rotation, share));
        drawn.Give(Transform);
        isDrawn = true;
    }

    internal void LeaveDrawnPose()
    {
        // Whoever moved the object since then meant the place it has now.
        if (isDrawn && Pose.Of(Transform) == drawn) stepped.Give(Transform);
        isDrawn = false;
    }

    protected override void OnEnable()
    {
        before = Pose.Of(Transform);
        isDrawn = false;
        World.Visuals.Add(this);
    }

    protected override void OnDisable()
    {
        LeaveDrawnPose();
        World.Visuals.Remove(this);
    }

    /// <summary>Runs before all that moves the object in this step.</summary>
    protected override void OnStep() => before = Pose.Of(Transform);

    /// <summary>A pose within the parent.</summary>
    private readonly record struct Pose(Vector3 Position, Quaternion Rotation)
    {
        public static Pose Of(Transform transform) => new(transform.LocalPosition, transform.LocalRotation);

        public void Give(Transform transform)
        {
            transform.LocalPosition = Position;
            transform.LocalRotation = Rotation;
        }
    }
}
