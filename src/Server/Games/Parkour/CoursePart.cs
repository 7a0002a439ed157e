using System.Numerics;

namespace Server;

/// <summary>A part of a parkour course, with the path that residents take through it.</summary>
/// <remarks>Each step of a path is a sign, followed by the target's x, z and y coordinates. The signs are ">" to run, "^" to jump, "!" to
/// hold a switch for the teammate, and "=" to hold one of a wall's two switches.</remarks>
public sealed class CoursePart
{
    private CoursePart(int id, float length, string steps, bool isMirroredForBlue = false, float[]? arms = null)
    {
        (Id, Length, IsMirroredForBlue, Arms) = (id, length, isMirroredForBlue, arms ?? []);
        foreach (var step in steps.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            var numbers = step[1..].Split(',').Select(number => float.Parse(number)).ToArray();
            var kind = step[0] switch
            {
                '^' => CourseStepKind.Jump,
                '!' => CourseStepKind.HoldSwitch,
                '=' => CourseStepKind.HoldWallSwitch,
                _ => CourseStepKind.Run,
            };
            Steps.Add((new Vector3(numbers[0], numbers[2], numbers[1]), kind));
        }
    }

    public const int Start = 101;
    public const int Statue = 106;
    public const int Wall = 108;
    public const int Finish = 111;

    public static IReadOnlyDictionary<int, CoursePart> All { get; } = ((CoursePart[])
    [
        new(Start, 9, ">0,9,0"),
        new(102, 24, ">-0.4,2.7,0 ^-1.2,5.9,0 >-0.3,8.1,0 ^0.7,11,0.4 >0.3,13.4,0.4 ^-0.4,16.4,0.8 >-0.3,18.7,0.8 ^0,22.2,0 >0,24,0"),
        new(104, 13, ">1.4,3.6,0 >1.4,9.4,0 >0,13,0", arms: [3.6f, 9.4f]),
        new(
            105, 22, ">-1.2,2.2,0 ^-1.5,5.3,0 >-0.7,7.4,0 ^0.8,10.3,0 >0.7,12.3,0 ^-0.8,15.2,0 >-0.8,17.2,0 ^-0.5,20.2,0 >0,22,0",
            isMirroredForBlue: true),
        new(Statue, 6, ">0.8,3,0 >0,6,0"),
        new(107, 16, "!-1.6,3,0 >2.4,4.7,0 ^2.5,7.7,0 >2.5,9.9,0 ^2.2,12.9,0 >0,16,0"),
        new(Wall, 12, "=-1.8,4,0 >-0.8,7.5,0 >0,12,0", isMirroredForBlue: true),
        new(109, 13, ">-1.4,2.7,0 ^-1.6,5.8,0 >-1.5,7.9,0 ^-1,10.9,0 >0,13,0", isMirroredForBlue: true),
        new(110, 18, ">-1.7,3.6,0 >-1.6,6.6,0 >-1.6,10.2,0 >-1.7,13.4,0 >0,18,0", arms: [3.6f, 13.4f]),
        new(Finish, 16, ">-0.8,5.6,0 >-0.8,9,0", isMirroredForBlue: true),
        new(116, 22, ">-0.8,2.2,0 ^-1,5.3,0 >-0.4,7.2,0 ^0.6,10.1,0 >0.5,12.2,0 ^-0.6,15.1,0 >-0.6,17.2,0 ^-0.3,20.2,0 >0,22,0"),
        new(117, 17, ">-1.3,2.2,0 ^-1.5,5.4,0 >-1.5,7.3,0 ^-1.5,10.3,0 >-1.5,12.1,0 ^-1,15.2,0 >0,17,0"),
        new(118, 18, ">0,3,0 >0,12.6,0 >0,18,0"),
        new(119, 18, ">0,2.7,0 ^0,5.8,0 >0,7.9,0 ^0,10.8,0 >0,12.9,0 ^0,15.9,0 >0,18,0"),
        .. Checkpoints.Select(id => new CoursePart(id, 6, ">0,6,0")),
    ]).ToDictionary(part => part.Id);

    /// <summary>
    /// Ids of the checkpoints. Each may only occur once in a course, because clients use the id to find a runner's last checkpoint.
    /// </summary>
    public static IReadOnlyList<int> Checkpoints => [103, 112, 113, 114, 115];

    public int Id { get; }

    public float Length { get; }

    public bool IsMirroredForBlue { get; }

    /// <summary>Distances of the rotating arms from the beginning of the part, in units.</summary>
    public IReadOnlyList<float> Arms { get; }

    public List<(Vector3 Place, CourseStepKind Kind)> Steps { get; } = [];
}
