using System.Reflection;
using Server;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Park;

/// <summary>Tests where players and residents can walk in the park and in the woods.</summary>
public sealed class WalkableGroundTests
{
    /// <summary>The walkable ground must be calculated only once, because that takes half a second.</summary>
    [Theory]
    [InlineData("ParkScene", SceneType.ParkScene)]
    [InlineData("MainScene", SceneType.MainScene)]
    public void The_server_and_all_players_share_one_ground(string name, SceneType scene)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        if (scene != SceneType.ParkScene) anna.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
        park.RunUntil(() => anna.Self is not null && anna.World.Scenes.Active == name);
        park.Run(1);
        Assert.Same(SceneMap.Load(name).Ground, anna.World.Navigation.Ground);
    }

    [Fact]
    public void The_server_knows_how_long_rides_turn()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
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
        // Residents also visit a player who stands at the end of a pier.
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(piers[0].Position + piers[0].Forward * 1.5f + Vector3.UnitY * 0.4f);
            anna.Self.ForceSetRotation(Angle.YawOf(piers[0].Forward));
        });
        var people = park.Server.Find(anna.Uid)!.Scene!.Players;
        for (var i = 0; i < 800; i++)
        {
            park.Wait(0.3);
            Assert.DoesNotContain(people.OfType<Resident>().Select(resident => resident.Position), place =>
                Vector3.Distance(place with { Y = 0 }, lake) < 15.5f
                    && !piers.Exists(pier => IsOn(pier, place)));
            // A resident must not stop behind the player on the narrow pier, because they would block the player's view.
            Assert.DoesNotContain(people.OfType<Resident>(), resident =>
                resident is { IsOccupied: false, Transform.Speed: 0 }
                    && IsOn(piers[0], resident.Position) && piers[0].ToLocal(resident.Position).Z is > 0 and < 1.5f);
        }

        static bool IsOn(Transform pier, Vector3 place) =>
            MathF.Abs(Vector3.Dot(place - pier.Position, pier.Right)) < 1 && Vector3.Distance(place, pier.Position) < 5;
    }

    /// <summary>Characters can walk through bushes and rocks, so none may stand where riders get off the carousel.</summary>
    [Fact]
    public void Nobody_gets_off_into_a_bush_or_rock()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            var carousel = Find(anna.World, "ParkCarousel").Transform.Position;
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
        park.RunUntil(() => anna.Self is not null && anna.World.Find("world/env")?.FindBelow("Bridge") is not null);
        var bridge = anna.World.Find("world/env")!.FindBelow("Bridge")!.Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(bridge.Position + bridge.Forward * 8));
        park.Run();
        var opposite = bridge.Position - bridge.Forward * 8;
        anna.Do(() => anna.Self!.GoToPosition(opposite, null));
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, opposite) < 1);
    }

    /// <summary>Players jump higher at a low frame rate. They couldn't get out of the water if they fell in.</summary>
    [Fact]
    public void Nobody_jumps_over_the_rails_down_to_the_boats()
    {
        using var park = new TestPark(frameRate: 15);
        var anna = park.Join("anna");
        var dock = anna.World.Find("world/env")!.FindBelow("Dock")!.Transform;
        anna.Do(() => anna.Self!.ForceSetPosition(dock.Position + dock.Forward * 2));
        for (var i = 0; i < 80; i++)
        {
            anna.Do(() =>
            {
                var turn = (Angle.YawOf(dock.Forward) + 30 - anna.World.Visuals.Main!.Transform.Angles.Y) * Angle.ToRadians;
                (anna.Self!.moveVector, anna.Self.jumpFlag) = (new Vector2(MathF.Sin(turn), MathF.Cos(turn)), true);
            });
            park.Run(0.1);
            Assert.InRange(Vector3.Dot(anna.Self!.Transform.Position - dock.Position, dock.Right), 0, 2.6f);
        }
    }

    private static SceneObject Find(World world, string path) => world.Find("world/env/RomanticPark/Facilities/" + path)!;

    private static T Known<T>(Type ride, string name) =>
        (T)ride.GetField(name, BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null)!;
}
