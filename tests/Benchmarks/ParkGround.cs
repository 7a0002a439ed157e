/*
 * Builds the same ground and obstacles each time, for the benchmarks that need a filled world. The
 * objects are created without naming a world, so callers enter theirs first.
 */
using System.Numerics;
using Engine;

namespace Benchmarks;

/// <summary>Creates a test park with 5,000 obstacles that don't move, on 200 by 200 units of ground.</summary>
internal static class ParkGround
{
    public static void CreateObjects()
    {
        // The fixed seed makes runs comparable. Adding or reordering random calls below would
        // change the whole layout.
        var random = new Random(1);
        // The box is 1 high and centered at -0.5, so its top is at height 0.
        AddObject<BoxCollider>(new Vector3(0, -0.5f, 0), 0).Size = new Vector3(200, 1, 200);
        for (var i = 0; i < 5000; i++)
        {
            var at = new Vector3(random.NextSingle() * 200 - 100, 0.5f, random.NextSingle() * 200 - 100);
            var yaw = random.NextSingle() * 360;
            // One in three is a capsule, which makes 1,667 capsules and 3,333 boxes.
            if (i % 3 == 0) AddObject<CapsuleCollider>(at, yaw).Radius = 0.3f;
            else AddObject<BoxCollider>(at, yaw).Size = new Vector3(0.5f + random.NextSingle(), 0.5f + random.NextSingle() * 2, 0.5f);
        }
    }

    private static T AddObject<T>(Vector3 position, float yaw) where T : Collider, new()
    {
        var thing = new SceneObject("thing");
        thing.Transform.Position = position;
        thing.Transform.LocalAngles = new Vector3(0, yaw, 0);
        return thing.Add<T>();
    }
}
