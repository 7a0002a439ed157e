/*
 * Compares the places, ride times and paths held in the server's static fields with the scene that
 * a joined player has loaded, and tries out spots where the terrain matters: water, plants, a
 * bridge and a dock. Known reads a server field by name through reflection and Find looks up a
 * ride by its path in the scene, so a renamed field or object fails when the tests run, not when
 * they are compiled. Places pairs the two sides with the distance allowed between them, and the
 * first test reports the pairs that lie further apart.
 */
using System.Reflection;
using Server;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Park;

/// <summary>The server has no scene: what it knows of the park's grounds must agree with what players see.</summary>
public sealed class GroundsTests
{
    [Fact]
    public void The_server_knows_where_rides_stand_and_how_long_they_turn()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Places is evaluated lazily, so ToList has to run inside Do, where the scene belongs to
        // anna. Collecting texts first means that a failure lists all the wrong places at once.
        var wrong = anna.Do(() => Places(anna.World).Where(pair => Vector3.Distance(pair.Known, pair.Seen) > pair.Reach)
            .Select(pair => $"{pair.Thing} is at {pair.Seen}, the server has {pair.Known}").ToList());
        Assert.Empty(wrong);
        // The server's turn time must match the length of the clip that the ride plays, to within
        // 0.01 seconds. The names are given in pairs because the server's type and the object in
        // the scene may differ, as with Carousel and ParkCarousel.
        foreach (var (ride, seen) in new[] { (typeof(Carousel), "ParkCarousel"), (typeof(FerrisWheel), "FerrisWheel") })
            Assert.Equal(
                Known<TimeSpan>(ride, "TurnTime").TotalSeconds,
                anna.Do(() => Find(anna.World, seen).GetBelow<Animator>()!.CurrentClip()!.Length), 0.01);
    }

    [Fact]
    public void Residents_walk_over_planks_and_not_over_water()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var piers = anna.World.FindAll<ParkFishing>().ConvertAll(pier => pier.Transform);
        var lake = anna.World.Find("world/env")!.FindBelow("Lake")!.Transform.Position;
        // Whoever stands out there is visited, too.
        anna.Do(() => anna.Self!.ForceSetPosition(piers[0].Position + piers[0].Forward * 1.5f + Vector3.UnitY * 0.4f));
        // These are the server's own positions, not the ones that anna's client draws.
        var people = park.Server.Find(anna.Uid)!.Scene!.Players;
        // 800 looks, 0.3 seconds apart, cover 240 seconds of walking.
        for (var i = 0; i < 800; i++)
        {
            park.Wait(0.3);
            // A resident is in the water if they are less than 15.5 units from the middle of the
            // lake and on none of the piers. On a pier means less than 1 unit to either side of
            // its centre line and less than 5 units from its position. Someone 0.5 units to the
            // side and 3 units along is on the planks, while someone 2 units to the side is not.
            Assert.DoesNotContain(people.OfType<Resident>().Select(resident => resident.Position), place =>
                Vector3.Distance(place with { Y = 0 }, lake) < 15.5f
                    && !piers.Exists(pier => MathF.Abs(Vector3.Dot(place - pier.Position, pier.Right)) < 1 && Vector3.Distance(place, pier.Position) < 5));
        }
    }

    [Fact]
    public void Nothing_stands_on_the_paths()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var crossings = (Array)typeof(ParkServer).Assembly.GetType("Server.Paths")!
            .GetField("Crossings", BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null)!;
        // Each crossing has a place and the crossings that it leads to, given as indexes into this
        // same list.
        var paths = crossings.Cast<(Vector3 Place, int[] Next)>().ToList();
        var hits = new List<Hit>();
        anna.Do(() =>
        {
            foreach (var (from, to) in paths.SelectMany(path => path.Next, (path, next) => (path.Place, paths[next].Place)))
            {
                // The ray runs one unit above the crossings and ends at the next one, so that
                // nothing beyond the path is counted.
                anna.World.Physics.RaycastAll(from + Vector3.UnitY, to - from, hits, Vector3.Distance(from, to));
                // Players are left out, as they may stand on a path.
                Assert.Empty(hits.Where(hit => hit.Object.Tag != Global.TAG_PLAYER).Select(hit => hit.Object.Path));
            }
        });
    }

    /// <summary>People walk through bushes and rocks, so nothing else keeps them from standing in one.</summary>
    [Fact]
    public void Nobody_gets_off_into_a_bush_or_rock()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            var carousel = Find(anna.World, "ParkCarousel").Transform.Position;
            // People get off about 11 units from the middle of the carousel, so no plant may stand
            // between 10 and 12 units from it: one at 11.5 fails, and one at 12.5 is fine.
            Assert.DoesNotContain(anna.World.Find("world/env")!.FindBelow("Bushes")!.Children, plant =>
                MathF.Abs(Vector3.Distance(plant.Transform.Position, carousel) - 11) < 1);
        });
    }

    [Fact]
    public void A_walk_leads_over_the_bridge_in_the_woods()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // The player and the bridge are both awaited, because either may be missing while the
        // scene changes.
        park.RunUntil(() => anna.Self is not null && anna.World.Find("world/env")?.FindBelow("Bridge") is not null);
        var bridge = anna.World.Find("world/env")!.FindBelow("Bridge")!.Transform;
        // The start and the destination lie 8 units before and behind the bridge, so the direct
        // way between them leads across it.
        anna.Do(() => anna.Self!.ForceSetPosition(bridge.Position + bridge.Forward * 8));
        park.Run();
        var opposite = bridge.Position - bridge.Forward * 8;
        anna.Do(() => anna.Self!.GoToPosition(opposite, null));
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, opposite) < 1);
    }

    /// <summary>On a slow screen one jumps higher, and nothing leads out of the water.</summary>
    [Fact]
    public void Nobody_jumps_over_the_rails_down_to_the_boats()
    {
        using var park = new TestPark(frameRate: 15);
        var anna = park.Join("anna");
        var dock = anna.World.Find("world/env")!.FindBelow("Dock")!.Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(dock.Position + dock.Forward * 2));
        // 80 rounds of 0.1 seconds are 8 seconds of constant jumping against the rails.
        for (var i = 0; i < 80; i++)
        {
            anna.Do(() =>
            {
                // Movement is relative to the camera, so its yaw is taken off the wanted
                // direction, which is 30 degrees to the side of the dock's. With the dock at 90
                // and the camera at 40, the turn is 80 degrees and the input about (0.98, 0.17).
                // It is worked out anew in each round because the camera may have turned.
                var turn = (Angle.YawOf(dock.Forward) + 30 - anna.World.Visuals.Main!.Transform.Angles.Y) * Angle.ToRadians;
                (anna.Self!.moveVector, anna.Self.jumpFlag) = (new Vector2(MathF.Sin(turn), MathF.Cos(turn)), true);
            });
            park.Run(0.1);
            // The dot product with Right is the distance to the side of the dock's position.
            // Beyond 2.6 units, the player would be over the rails.
            Assert.InRange(Vector3.Dot(anna.Self!.Transform.Position - dock.Position, dock.Right), 0, 2.6f);
        }
    }

    /// <summary>
    /// Yields a name for the failure message, the place in the scene, the place that the server
    /// has, and how far the two may be apart.
    /// </summary>
    private static IEnumerable<(string Thing, Vector3 Seen, Vector3 Known, float Reach)> Places(World world)
    {
        yield return ("the wheel's exit", At("FerrisWheel/Exit"), Known<Vector3>(typeof(FerrisWheel), "ExitPlace"), 0.1f);
        yield return ("the carousel's exit", At("ParkCarousel/Exit"), Known<Vector3>(typeof(Carousel), "ExitPlace"), 3);
        yield return ("the tower", At("ParkMegaDrop"), Known<Vector3>(typeof(MegaDrop), "ExitPlace"), 11);
        yield return ("the goblet", At("Reward"), Known<Vector3>(typeof(JumpCourse), "GobletPlace"), 0.1f);
        // The server's array has no ids, so the buckets are sorted by id and paired by position:
        // the first entry belongs to the lowest id.
        foreach (var (bucket, known) in world.FindAll<PopUpBucketItem>().OrderBy(bucket => bucket.m_BuildingId).Zip(Known<Vector3[]>(typeof(PopUpBuckets), "Places")))
            yield return ($"bucket {bucket.m_BuildingId}", bucket.Transform.Position, known, 0.1f);
        // Whoever fishes stands on the planks, before the rail.
        foreach (var (pier, known) in world.FindAll<ParkFishing>().OrderBy(pier => pier.machineId).Zip(Known<(Vector3 Place, float)[]>(typeof(Fishing), "Places")))
            yield return ($"pier {pier.machineId}", pier.Transform.Position + pier.Transform.Forward * 2.8f, known.Place, 0.6f);
        // These entries carry their ids, so their order doesn't matter. First throws if the scene
        // lacks a seat.
        foreach (var (id, known) in Known<(int, Vector3)[]>(typeof(Benches), "Places"))
            yield return ($"seat {id}", world.FindAll<ParkChairControl>().First(seat => seat.m_BuildingId == id).m_LeaveTrans!.Transform.Position, known, 1);
        // Moorings are points on the ground: their Y is the Z of the scene. The height is set to 0
        // on both sides so that it doesn't count.
        foreach (var (id, known) in Known<(int, Vector2)[]>(typeof(SeaBattle), "Moorings"))
            yield return ($"boat {id}", world.FindAll<Boat>().First(boat => boat.ID == id).OriginPos with { Y = 0 }, new Vector3(known.X, 0, known.Y), 0.1f);
        // A mate waits there, near enough to talk.
        yield return ("the book's way to the boats", LedTo(FacilityType.Tboat), Known<Vector3>(typeof(SeaBattle), "Pier"), 2.5f);
        yield return ("the book's way to the puzzle", LedTo(FacilityType.Tpuzzle), Known<Vector3>(typeof(Puzzles), "Tent"), 2);

        // Accepts a location of exactly three numbers. Any other length gives the origin, which
        // then shows up in the failure message as the place seen.
        Vector3 LedTo(FacilityType ride) =>
            TableManager.Instance.GetParkGuideList()!.First(page => page.FacilityType == (int)ride).AutoPos is [var x, var y, var z]
                ? new(x, y, z)
                : default;

        Vector3 At(string path) => Find(world, path).Transform.Position;
    }

    /// <summary>
    /// A wrong path isn't noticed here, but where the result is first used.
    /// </summary>
    private static SceneObject Find(World world, string path) => world.Find("world/env/RomanticPark/Facilities/" + path)!;

    /// <summary>
    /// The flags find static fields that aren't public. A missing name fails at GetValue, and a
    /// field of another type fails at the cast.
    /// </summary>
    private static T Known<T>(Type ride, string name) =>
        (T)ride.GetField(name, BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null)!;
}
