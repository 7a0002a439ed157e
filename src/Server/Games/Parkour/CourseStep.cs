using System.Numerics;

namespace Server;

/// <summary>One stretch of the way through a course, up to a place.</summary>
/// <param name="Part">The part of the course that it lies in, by its place in the course.</param>
/// <param name="Middle">The middle of the track.</param>
public sealed record CourseStep(Vector3 Place, CourseStepKind Kind, int Part, float Middle)
{
    public Vector3 Mirrored => Place with { X = 2 * Middle - Place.X };
}
