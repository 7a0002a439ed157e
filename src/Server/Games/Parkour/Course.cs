using System.Numerics;
using DefProto;

namespace Server;

/// <summary>The course of a parkour race: randomly chosen obstacles with checkpoints between them.</summary>
public sealed class Course
{
    /// <summary>Distance between the middle of the course and each of the two tracks, in units.</summary>
    private const float TrackOffset = 6;

    private const int ObstacleCount = 7;

    private static readonly int[] Obstacles = [102, 104, 105, 107, 108, 109, 110, 116, 117, 118, 119];

    private readonly float[] partStarts;

    public Course(IReadOnlyList<int> parts)
    {
        Parts = parts;
        partStarts = new float[parts.Count];
        for (var i = 1; i < partStarts.Length; i++) partStarts[i] = partStarts[i - 1] + CoursePart.All[parts[i - 1]].Length;
    }

    public IReadOnlyList<int> Parts { get; }

    public Vector3 Finish => new(0, 0, partStarts[^1]);

    public static Vector3 GetStartPosition(int track, bool isBlue) => new(GetTrackMiddleX(track) + (isBlue ? 1 : -1), 0.1f, 3);

    /// <summary>Returns where a player waits between the tracks until the course is built.</summary>
    public static Vector3 GetWaitingPosition(long uid) => new(uid % 3 * 1.5f - 1.5f, 0.1f, 3 + uid % 2 * 1.5f);

    public static Course CreateRandom(Random random)
    {
        var obstacles = Obstacles.ToArray();
        random.Shuffle(obstacles);
        obstacles = obstacles[..ObstacleCount];
        // Always put a checkpoint behind the wall. Otherwise, runners who fall later would need their teammate to open the wall again.
        const int middle = ObstacleCount / 2;
        var wall = Array.IndexOf(obstacles, CoursePart.Wall);
        if (wall is middle or ObstacleCount - 1) (obstacles[0], obstacles[wall]) = (obstacles[wall], obstacles[0]);
        List<int> parts = [CoursePart.Start];
        var checkpoints = new Queue<int>(CoursePart.Checkpoints);
        foreach (var (index, obstacle) in obstacles.Index())
        {
            parts.Add(obstacle);
            if (index < obstacles.Length - 1) parts.Add(index == middle ? CoursePart.Statue : checkpoints.Dequeue());
        }
        return new Course([.. parts, CoursePart.Finish]);
    }

    /// <summary>Creates a runner's transform. By default, the runner faces the finish.</summary>
    public static PlayerTransform CreateTransform(Vector3 position, float yaw = 0, float speed = 0, float verticalSpeed = 0) => new()
    {
        Position = position,
        Rotation = yaw,
        Speed = speed,
        SpeedV = verticalSpeed,
    };

    /// <summary>Returns the steps that a resident takes from the start to the finish.</summary>
    public List<CourseStep> CreateResidentPath(int track, bool isBlue)
    {
        var steps = new List<CourseStep>();
        for (var i = 0; i < Parts.Count; i++)
        {
            var part = CoursePart.All[Parts[i]];
            // Both tracks lead to one shared finish, so the runners move closer to the middle there.
            var head = new Vector3(GetTrackMiddleX(track) * (part.Id == CoursePart.Finish ? 0.6f : 1), 0, partStarts[i]);
            foreach (var (place, kind) in part.Steps)
                steps.Add(new CourseStep(
                    head + (part.IsMirroredForBlue && isBlue ? place with { X = -place.X } : place), kind, i, GetTrackMiddleX(track)));
        }
        return steps;
    }

    /// <summary>Returns the positions of the rotating arms that runners on a track must jump over.</summary>
    public IEnumerable<Vector3> FindRotatingArms(int track) =>
        Parts.SelectMany(
            (id, index) => CoursePart.All[id].Arms.Select(arm => new Vector3(GetTrackMiddleX(track), 0, partStarts[index] + arm)));

    private static float GetTrackMiddleX(int track) => track == 1 ? -TrackOffset : TrackOffset;
}
