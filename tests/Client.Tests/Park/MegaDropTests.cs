/*
 * Players ride the drop tower, and the tests check the throw, the landing and the floor around the
 * seats. The first test compares Anna's own client with Ben's view of her, so it covers
 * synchronisation as well as movement. The ride goes from being seated, through a wait near the
 * ground, to release in the air, and the timed runs follow that order.
 */
namespace Client.Tests.Park;

public sealed class MegaDropTests
{
    [Fact]
    public void Riders_are_thrown_off_the_top_of_the_drop_tower_and_can_walk_after_landing()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);

        anna.WalkInto("ParkMegaDropCollider");
        anna.AnswerQuestion("出发！");
        park.RunUntil(() => anna.Self!.IsCarried && ben.See(anna)!.IsCarried);
        park.Run(9);
        // Nine seconds after seating the rider must still be near the ground, so the climb falls
        // within the frames sampled below.
        Assert.True(anna.Self!.Transform.Position.Y < 2);
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, ben.See(anna)!.Transform.Position), 0, 0.1f);

        var landings = 0;
        // The slash restricts the count to clips named exactly "land", so a name such as "island"
        // would add nothing.
        anna.World.Sounds.SoundStarted += source => landings += source.Clip!.Name.EndsWith("/land", StringComparison.Ordinal) ? 1 : 0;
        var top = 0f;
        for (var i = 0; i < 300; i++)
        {
            park.Run();
            // The peak is taken from Ben's view, frame by frame, because a single reading could
            // miss it.
            top = Math.Max(top, ben.See(anna)!.Transform.Position.Y);
        }
        Assert.InRange(top, 22, 30);
        Assert.Equal(1, landings);
        Assert.False(anna.Self.IsCarried || anna.Self.IsFrozen);
        Assert.InRange(anna.Self.Transform.Position.Y, -0.5f, 3);
        // Ben's copy may trail behind Anna's real position, so the test waits for them to converge
        // before checking the seats on his client.
        park.RunUntil(() => Vector3.Distance(anna.Self.Transform.Position, ben.See(anna)!.Transform.Position) < 0.5f);
        Assert.Equal(0, ben.Do(() => World.Current.FindFirst<ParkMegaDrop>()!.GetUnusedSitId()));
    }

    /// <summary>There is no network delay, so the jumping player takes their seat before landing.</summary>
    [Fact]
    public void Rider_seated_in_mid_jump_is_thrown_as_high_as_others()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0);
        // The offset of 2 in height puts her in the air when the ride is requested.
        anna.WalkInto("ParkMegaDropCollider", new Vector3(0, 2, 4));
        anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.PlayMegaDrop(anna.Self!));
        park.RunUntil(() => anna.Self!.IsCarried);
        park.Run(10);
        park.RunUntil(() => !anna.Self!.IsCarried);
        // She must still be high up 1.5 seconds after release; a weak throw would already have
        // dropped her below 15.
        park.Run(1.5);
        Assert.InRange(anna.Self!.Transform.Position.Y, 15, 30);
    }

    [Fact]
    public void Players_beside_the_seats_stand_on_the_floor_of_the_drop_tower()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var tower = anna.World.FindFirst<ParkMegaDrop>()!.Transform.Position;
        for (var side = 0; side < 8; side++)
        {
            // SinCos returns the sine first, so side 0 points along z and side 2, a quarter turn,
            // along x.
            var (x, z) = MathF.SinCos(side * MathF.Tau / 8);
            // The small search radius makes the test fail if the nearest walkable place lies away
            // from the requested point.
            Assert.True(anna.World.Navigation.FindNearest(tower + new Vector3(x, 0, z) * 3.3f, 0.5f, out var place));
            Assert.Equal(0.35f, place.Y, 0.05f);
        }
    }
}
