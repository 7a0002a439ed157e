/*
 * Checks the walkable ground and the park's rides and obstacles in running parks, mostly by
 * placing a character and watching where it or the residents go. Positions are measured relative
 * to objects found in the loaded scene, such as a pier, bridge or dock, so the checks follow these
 * objects when they are moved. Some tests compare what server and client each hold, because both
 * must agree on it. The two helpers at the end find rides by path and read private constants of
 * the server's ride classes.
 */
using System.Reflection;
using Server;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Park;

/// <summary>Tests where players and residents can walk in the park and in the woods.</summary>
public sealed class WalkableGroundTests
{
    /// <summary>Server and clients must share one object, because calculating the walkable ground takes half a second.</summary>
    [Theory]
    [InlineData("ParkScene", SceneType.ParkScene)]
    [InlineData("MainScene", SceneType.MainScene)]
    public void Server_and_clients_use_the_same_walkable_ground(string name, SceneType scene)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // A new player starts in the park, so only the other scene needs a journey.
        if (scene != SceneType.ParkScene) anna.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
        park.RunUntil(() => anna.Self is not null && anna.World.Scenes.LoadedScene == name);
        park.Run(1);
        // Compares references, not contents. An equal but separately calculated ground would fail.
        Assert.Same(SceneMap.Load(name).Ground, anna.World.Navigation.Ground);
    }

    [Fact]
    public void Carousel_and_Ferris_wheel_turn_equally_fast_on_server_and_client()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Sets the server's time for one turn against the length of the client's animation clip.
        // More than about 0.01 seconds of difference fails, as riders would drift away from what
        // the client shows.
        foreach (var (ride, objectName) in new[] { (typeof(Carousel), "ParkCarousel"), (typeof(FerrisWheel), "FerrisWheel") })
            Assert.Equal(
                ReadPrivateField<TimeSpan>(ride, "TurnTime").TotalSeconds,
                anna.Do(() => FindFacility(anna.World, objectName).GetBelow<Animator>()!.GetCurrentClip()!.Length), 0.01);
    }

    [Fact]
    public void Residents_walk_on_the_piers_but_not_on_the_water()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var piers = anna.World.FindAll<ParkFishing>().ConvertAll(pier => pier.Transform);
        var lake = anna.World.Find("world/env")!.FindBelow("Lake")!.Transform.Position;
        // Put the player at the end of a pier, where residents come to visit them.
        anna.Do(() =>
        {
            // The player stands 1.5 along the pier and looks outwards. Residents with a local Z
            // between 0 and 1.5 are therefore behind them on the pier.
            anna.Self!.ForceSetPosition(piers[0].Position + piers[0].Forward * 1.5f + Vector3.UnitY * 0.4f);
            anna.Self.ForceSetRotation(Angle.GetYaw(piers[0].Forward));
        });
        var people = park.Server.Find(anna.Uid)!.Scene!.Players;
        // 800 steps of 0.3 seconds watch the residents for about four minutes of park time.
        for (var i = 0; i < 800; i++)
        {
            park.Wait(0.3);
            Assert.DoesNotContain(people.OfType<Resident>().Select(resident => resident.Position), place =>
                Vector3.Distance(place with { Y = 0 }, lake) < 15.5f
                    && !piers.Exists(pier => IsOn(pier, place)));
            // Residents must not block the player's view by stopping behind them on the pier.
            Assert.DoesNotContain(people.OfType<Resident>(), resident =>
                resident is { IsOccupied: false, Transform.Speed: 0 }
                    && IsOn(piers[0], resident.Position) && piers[0].ToLocal(resident.Position).Z is > 0 and < 1.5f);
        }

        // A place counts as on the pier when it is less than 1 to either side of its middle line
        // and less than 5 from its origin. For example, 3 ahead and 0.5 aside is on it, 3 ahead
        // and 1.2 aside is not.
        static bool IsOn(Transform pier, Vector3 place) =>
            MathF.Abs(Vector3.Dot(place - pier.Position, pier.Right)) < 1 && Vector3.Distance(place, pier.Position) < 5;
    }

    [Fact]
    public void Carousel_riders_do_not_get_off_inside_a_bush_or_rock()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            var carousel = FindFacility(anna.World, "ParkCarousel").Transform.Position;
            // Keeps a ring between 10 and 12 around the carousel free of plants: one at 10.5
            // fails, one at 12.5 passes.
            Assert.DoesNotContain(anna.World.Find("world/env")!.FindBelow("Bushes")!.Children, plant =>
                MathF.Abs(Vector3.Distance(plant.Transform.Position, carousel) - 11) < 1);
        });
    }

    [Fact]
    public void Player_can_walk_across_the_bridge_in_the_woods()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // The park has a world/env as well, so waiting for the bridge below it makes sure that the
        // woods are loaded.
        park.RunUntil(() => anna.Self is not null && anna.World.Find("world/env")?.FindBelow("Bridge") is not null);
        var bridge = anna.World.Find("world/env")!.FindBelow("Bridge")!.Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(bridge.Position + bridge.Forward * 8));
        park.Run();
        // Start and goal lie 8 before and 8 behind the middle of the bridge, so the walk crosses
        // its whole middle.
        var opposite = bridge.Position - bridge.Forward * 8;
        anna.Do(() => anna.Self!.GoToPosition(opposite, null));
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, opposite) < 1);
    }

    /// <summary>Players jump highest at a low frame rate, so the test uses one.</summary>
    [Fact]
    public void Player_cannot_jump_over_the_railing_of_the_dock()
    {
        using var park = new TestPark(frameRate: 15);
        var anna = park.Join("anna");
        var dock = anna.World.Find("world/env")!.FindBelow("Dock")!.Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(dock.Position + dock.Forward * 2));
        for (var i = 0; i < 80; i++)
        {
            anna.Do(() =>
            {
                // The joystick is relative to the camera, so the camera's yaw is subtracted from
                // the wanted direction, 30 degrees aside from the dock's. With dock and camera
                // both at 90, turn is 30 degrees and the stick (0.5, 0.87).
                var turn = (Angle.GetYaw(dock.Forward) + 30 - anna.World.Visuals.MainCamera!.Transform.Angles.Y) * Angle.ToRadians;
                (anna.Self!.moveVector, anna.Self.jumpFlag) = (new Vector2(MathF.Sin(turn), MathF.Cos(turn)), true);
            });
            park.Run(0.1);
            Assert.InRange(Vector3.Dot(anna.Self!.Transform.Position - dock.Position, dock.Right), 0, 2.6f);
        }
    }

    private static SceneObject FindFacility(World world, string objectPath) =>
        world.Find("world/env/RomanticPark/Facilities/" + objectPath)!;

    /// <summary>
    /// The field must be static and non-public. If it is renamed or made public, GetField returns
    /// null and the test fails here instead of at the comparison.
    /// </summary>
    private static T ReadPrivateField<T>(Type ride, string fieldName) =>
        (T)ride.GetField(fieldName, BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null)!;
}
