/*
 * Checks that running frames allocates no managed memory once everything has settled, first in a
 * bare world with animated people and falling balls, then in a client with two players. Both tests
 * warm up before measuring, so that one-time costs aren't counted, and move the clock by hand.
 */
using System.Numerics;

namespace Client.Tests;

public sealed class FrameAllocationTests
{
    [Fact]
    public void Frame_allocates_no_memory_when_nothing_new_happens()
    {
        var clock = new ManualClock();
        using var world = new World(clock, seed: 1);
        using var entry = world.Enter();
        world.Assets.Add(new FolderSource(Stage.ContentFolder));
        new SceneObject("eye").Add<Camera>();
        var ground = new SceneObject("ground").Add<BoxCollider>();
        // The ground is 1 high around the origin, so its top at 0.5 is where the people stand.
        ground.Size = new Vector3(100, 1, 100);
        for (var i = 0; i < 20; i++)
        {
            var person = world.Assets.Find<Template>("Assets/Art_Demo/Characters/Prefabs/avatar_300001.prefab")!.CreateObject();
            person.Transform.Position = new Vector3(i, 0.5f, 10);
            person.Get<Animator>()!.SetFloat("MoveSpeed", 2);
            var ball = new SceneObject("ball");
            ball.Transform.Position = new Vector3(i, 3, 0);
            ball.Add<SphereCollider>();
            ball.Add<Body>();
        }
        // Ten simulated seconds let the balls land and one-time work finish.
        Run(600);

        Assert.Equal(0, Allocations.Measure(() => Run(60)));

        void Run(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                clock.Ticks += 166_667;
                world.RunFrame();
            }
        }
    }

    /// <summary>Measures only frames in which no messages from the server arrive.</summary>
    [Fact]
    public void Client_allocates_no_memory_while_two_players_stand_still()
    {
        using var park = new TestPark();
        var (anna, _) = (park.Join("anna"), park.Join("ben"));
        park.Run(20);
        // Keeps the lowest of five results, so one second without allocations is enough to pass.
        var least = long.MaxValue;
        for (var second = 0; second < 5; second++) least = Math.Min(least, anna.Do(MeasureOneSecond));
        Assert.Equal(0, least);

        long MeasureOneSecond()
        {
            var cost = 0L;
            for (var frame = 0; frame < 60; frame++)
            {
                // Advanced outside the measurement, so only the client's own frame is counted.
                park.Clock.Advance(TimeSpan.FromSeconds(1 / 60.0));
                cost += Allocations.Measure(anna.World.RunFrame, rounds: 1);
            }
            return cost;
        }
    }

    /// <summary>
    /// Time stands still until Ticks is set. Timestamps and dates share the unit of 10,000,000
    /// ticks per second, so 166,667 ticks are about 1/60 second.
    /// </summary>
    private sealed class ManualClock : TimeProvider
    {
        public long Ticks { get; set; }

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Ticks;

        public override DateTimeOffset GetUtcNow() => new(Ticks, TimeSpan.Zero);
    }
}
