using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

public sealed class FaceTests : IDisposable
{
    private readonly FakeTimeProvider clock = new();
    private readonly World world;
    private readonly World.Entry entry;

    public FaceTests()
    {
        ComponentType.Register(typeof(Face).Assembly);
        world = new World(clock, seed: 1);
        entry = world.Enter();
        world.Assets.Add(new FolderSource(Stage.ContentFolder));
    }

    public void Dispose()
    {
        entry.Dispose();
        world.Dispose();
    }

    [Fact]
    public void Everybody_blinks_at_a_time_of_their_own()
    {
        var faces = Enumerable.Range(0, 4).Select(place => Make("Characters/Prefabs/avatar_300001", place)).ToList();
        var blinks = faces.ConvertAll(_ => new List<double>());
        Run(30, () =>
        {
            Assert.False(faces.TrueForAll(IsClosed));
            for (var i = 0; i < faces.Count; i++)
                if (IsClosed(faces[i]) && (blinks[i].Count == 0 || world.Time.Now - blinks[i][^1] > 1)) blinks[i].Add(world.Time.Now);
        });
        Assert.All(blinks, times => Assert.InRange(times.Count, 5, 10));
    }

    [Fact]
    public void Whoever_wins_laughs_for_a_while()
    {
        var face = Make("Characters/Prefabs/avatar_300001", 0);
        face.Object.GetAbove<Animator>()!.SetTrigger("Win");
        Run(0.1f);
        Run(2, () => Assert.True(Shown(face) == face.laugh || Shown(face) == face.joy));
        Run(1);
        Run(3, () => Assert.False(Shown(face) == face.laugh || Shown(face) == face.joy));
    }

    [Fact]
    public void A_dog_that_sleeps_keeps_its_eyes_closed()
    {
        var face = Make("Environment/PetHome/Prefabs/Dog/Corgi", 0);
        var skin = face.Object.GetAbove<DogSkin>()!;
        skin.SetShape(0, 100);
        Run(8, () => Assert.True(IsClosed(face) && !face.eyes!.IsActive));
        skin.SetShape(0, 0);
        Run(1);
        Assert.True(!IsClosed(face) && face.eyes!.IsActive);
    }

    private static Mesh? Shown(Face face) => face.Get<Model>()!.Mesh;

    private static bool IsClosed(Face face) => Shown(face) == face.blink;

    private Face Make(string path, float place)
    {
        var made = world.Assets.Find<Template>($"Assets/Art_Demo/{path}.prefab")!.Make();
        made.Transform.Position = new Vector3(place, 0, -54);
        return made.GetBelow<Face>()!;
    }

    private void Run(float seconds, Action? check = null)
    {
        for (var i = 0; i < seconds * 60; i++)
        {
            clock.Advance(TimeSpan.FromSeconds(1 / 60.0));
            world.RunFrame();
            check?.Invoke();
        }
    }
}
