using System.Numerics;

namespace Server;

/// <summary>The park's lake, as residents know it: nobody walks on its water, and onto a pier leads only its foot.</summary>
internal static class Lake
{
    private const float Radius = 16.2f;
    private const float PierWidth = 2;
    private const float Near = 0.4f;

    private static readonly Vector3 Middle = new(-44, 0, 26);

    /// <summary>Where to walk first on the way to a place; to who stands over the water one comes as near as the shore is.</summary>
    /// <returns>Also whether that is the end of the way.</returns>
    public static (Vector3 Next, bool IsLast) FindWay(Vector3 from, Vector3 to)
    {
        if (PierAt(to) is { } there)
            return PierAt(from) == there || Vector3.Distance(from, there.Foot) < Near ? (to, true) : (PierAt(from)?.Foot ?? there.Foot, false);
        if (PierAt(from) is { } here) return (here.Foot, false);
        var way = (to - Middle) with { Y = 0 };
        return (way.Length() < Radius ? Middle + Vector3.Normalize(way) * Radius : to, true);
    }

    private static (Vector3 Foot, Vector3 End)? PierAt(Vector3 place)
    {
        foreach (var pier in Fishing.Piers)
        {
            var along = Vector3.Normalize((pier.End - pier.Foot) with { Y = 0 });
            var way = (place - pier.Foot) with { Y = 0 };
            var far = Vector3.Dot(way, along);
            if (far > Near && far < Vector3.Distance(pier.Foot, pier.End) + 1 && (way - along * far).Length() < PierWidth / 2) return pier;
        }
        return null;
    }
}
