using System.Numerics;
using DefProto;

namespace Server;

/// <summary>What a race leads over: some of all obstacles, with checkpoints between them.</summary>
public sealed class Course
{
    /// <summary>The tracks lie so far to the left and right of the middle.</summary>
    private const float TrackSide = 6;

    private const int Count = 7;

    private static readonly int[] Obstacles = [102, 104, 105, 107, 108, 109, 110, 116, 117, 118, 119];

    private readonly float[] heads;

    public Course(IReadOnlyList<int> parts)
    {
        Parts = parts;
        heads = new float[parts.Count];
        for (var i = 1; i < heads.Length; i++) heads[i] = heads[i - 1] + CoursePart.All[parts[i - 1]].Length;
    }

    public IReadOnlyList<int> Parts { get; }

    public Vector3 Finish => new(0, 0, heads[^1]);

    public static Vector3 Start(int track, bool isBlue) => new(MiddleOf(track) + (isBlue ? 1 : -1), 0.1f, 3);

    /// <summary>Between the tracks, until the course is built.</summary>
    public static Vector3 Waiting(long uid) => new(uid % 3 * 1.5f - 1.5f, 0.1f, 3 + uid % 2 * 1.5f);

    /// <summary>Puts the obstacles in another order for each race.</summary>
    public static Course Make(Random random)
    {
        var obstacles = Obstacles.ToArray();
        random.Shuffle(obstacles);
        obstacles = obstacles[..Count];
        // Who falls behind the wall again needs their mate once more: after it everybody may rest, not only the blessed.
        const int middle = Count / 2;
        var wall = Array.IndexOf(obstacles, CoursePart.Wall);
        if (wall is middle or Count - 1) (obstacles[0], obstacles[wall]) = (obstacles[wall], obstacles[0]);
        List<int> parts = [CoursePart.Start];
        var rests = new Queue<int>(CoursePart.Checkpoints);
        foreach (var (index, obstacle) in obstacles.Index())
        {
            parts.Add(obstacle);
            if (index < obstacles.Length - 1) parts.Add(index == middle ? CoursePart.Statue : rests.Dequeue());
        }
        return new Course([.. parts, CoursePart.Finish]);
    }

    /// <summary>Stands somewhere, face to the course.</summary>
    public static PlayerTransform Stand(Vector3 place, float yaw = 0, float speed = 0, float rise = 0) => new()
    {
        Position = place,
        Rotation = yaw,
        Speed = speed,
        SpeedV = rise,
    };

    /// <summary>The way from the start to the finish.</summary>
    public List<CourseStep> FindWay(int track, bool isBlue)
    {
        var way = new List<CourseStep>();
        for (var i = 0; i < Parts.Count; i++)
        {
            var part = CoursePart.All[Parts[i]];
            // Both tracks end on the same place; everybody keeps to their side of it.
            var head = new Vector3(MiddleOf(track) * (part.Id == CoursePart.Finish ? 0.6f : 1), 0, heads[i]);
            foreach (var (place, kind) in part.Way)
                way.Add(new CourseStep(head + (part.IsColored && isBlue ? place with { X = -place.X } : place), kind, i, MiddleOf(track)));
        }
        return way;
    }

    /// <summary>Where arms turn on a track.</summary>
    public IEnumerable<Vector3> FindArms(int track) =>
        Parts.SelectMany((id, index) => CoursePart.All[id].Arms.Select(arm => new Vector3(MiddleOf(track), 0, heads[index] + arm)));

    private static float MiddleOf(int track) => track == 1 ? -TrackSide : TrackSide;
}
