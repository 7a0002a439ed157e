using System.Numerics;

namespace Server;

/// <summary>The stairs of the train's station, as residents know them: nothing else leads up to its platform.</summary>
internal static class Stairs
{
    private const float Near = 0.4f;

    private static readonly Vector3 Station = new(-52.01f, 0, -41.6f);
    private static readonly Quaternion Course = Angle.Yaw(231.34f);

    /// <summary>Their ends and half their free width, as seen from the station; who comes from the side turns before the rails.</summary>
    private static readonly Vector3 Start = new(0, 0, -13.5f);
    private static readonly Vector3 Foot = new(0, 0, -11.3f);
    private static readonly Vector3 Top = new(0, 2.68f, -3.8f);
    private const float Width = 1.6f;

    /// <summary>How far the platform is free to both sides, and toward the train.</summary>
    private static readonly Vector2 Platform = new(5.6f, 3.4f);

    private enum Level { Ground, Stairs, Platform }

    /// <summary>Where to walk first on the way to a place.</summary>
    /// <returns>Also whether that is the end of the way.</returns>
    public static (Vector3 Next, bool IsLast) FindWay(Vector3 from, Vector3 to)
    {
        var place = FromStation(from);
        var (here, there) = (LevelOf(place), LevelOf(FromStation(to)));
        if (here == there) return (KeepOn(to), true);
        if (here == Level.Platform && Vector3.Distance(place, Top) > Near) return (InPark(Top), false);
        if (here == Level.Ground && (MathF.Abs(place.X) > Near || place.Z < Start.Z - Near || place.Z > Foot.Z + Near))
            return (InPark(Start), false);
        if (place.Z < Foot.Z - Near) return (InPark(Foot), false);
        return there == Level.Stairs ? (KeepOn(to), true) : (InPark(there == Level.Ground ? Foot : Top), false);
    }

    /// <summary>Up there, the nearest place that is not in the air.</summary>
    public static Vector3 KeepOn(Vector3 place)
    {
        var seen = FromStation(place);
        if (LevelOf(seen) == Level.Ground) return place;
        var width = seen.Z < Top.Z ? Width : Platform.X;
        var share = Math.Clamp((seen.Z - Foot.Z) / (Top.Z - Foot.Z), 0, 1);
        return InPark(new Vector3(Math.Clamp(seen.X, -width, width), Top.Y * share, Math.Clamp(seen.Z, Foot.Z, Platform.Y)));
    }

    private static Level LevelOf(Vector3 seen) =>
        MathF.Abs(seen.X) > 9 || MathF.Abs(seen.Z) > 14 || seen.Y < 0.1f ? Level.Ground
        : seen.Y < Top.Y - 0.1f ? Level.Stairs
        : Level.Platform;

    private static Vector3 FromStation(Vector3 place) => Vector3.Transform(place - Station, Quaternion.Inverse(Course));

    private static Vector3 InPark(Vector3 seen) => Station + Vector3.Transform(seen, Course);
}
