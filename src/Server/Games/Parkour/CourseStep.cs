using System.Numerics;

namespace Server;

/// <summary>A step on a resident's way through a parkour course: where to go, and how.</summary>
/// <param name="PartIndex">Index of the course part to which the step belongs.</param>
/// <param name="TrackMiddle">X coordinate of the middle of the track.</param>
public sealed record CourseStep(Vector3 Position, CourseStepKind Kind, int PartIndex, float TrackMiddle)
{
    public Vector3 Mirrored => Position with { X = 2 * TrackMiddle - Position.X };
}
