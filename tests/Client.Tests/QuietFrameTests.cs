/*
 * Tests that a world in which nothing new happens runs its frames without allocating memory. It
 * fills a world with ground, twenty animated avatars and twenty balls with bodies, lets it settle,
 * and then measures one more second. HandClock moves only when Run advances it, so the frames are
 * equally long on a slow machine.
 */
using System.Numerics;

namespace Client.Tests;

public sealed class QuietFrameTests
{
    [Fact]
    public void A_park_in_which_nothing_new_happens_allocates_nothing()
    {
        var clock = new HandClock();
        using var world = new World(clock, seed: 1);
        using var entry = world.Enter();
        world.Assets.Add(new FolderSource(Stage.ContentFolder));
        new SceneObject("eye").Add<Camera>();
        var ground = new SceneObject("ground").Add<BoxCollider>();
        ground.Size = new Vector3(100, 1, 100);
        for (var i = 0; i < 20; i++)
        {
            var person = world.Assets.Find<Template>("Assets/Art_Demo/Characters/Prefabs/avatar_300001.prefab")!.Make();
            person.Transform.Position = new Vector3(i, 0.5f, 10);
            person.Get<Animator>()!.SetFloat("MoveSpeed", 2);
            var ball = new SceneObject("ball");
            ball.Transform.Position = new Vector3(i, 3, 0);
            ball.Add<SphereCollider>();
            ball.Add<Body>();
        }
        // Ten seconds of game time, so that the allocations of the start are over before the
        // measurement.
        Run(600);

        Assert.Equal(0, Allocations.Of(() => Run(60)));

        void Run(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                // A tick is 100 ns, so this is about 1/60 s. It must come before RunFrame, or the
                // frame would see no time pass.
                clock.Ticks += 166_667;
                world.RunFrame();
            }
        }
    }

    private sealed class HandClock : TimeProvider
    {
        public long Ticks { get; set; }

        /// <summary>
        /// Must match the unit of Ticks, because elapsed time is computed by dividing timestamps by
        /// it.
        /// </summary>
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Ticks;

        public override DateTimeOffset GetUtcNow() => new(Ticks, TimeSpan.Zero);
    }
}
