/*
 * Checks the expressions of characters by comparing the mesh that a face shows with its blink,
 * laugh and joy meshes. The world runs on a fake clock that Run advances frame by frame, so many
 * seconds pass without real waiting. CreateFace builds a character from the real content folder
 * and returns the face inside it.
 */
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
        // Undoes the constructor's steps in reverse: the world is left before it is disposed of.
        entry.Dispose();
        world.Dispose();
    }

    [Fact]
    public void Characters_blink_at_different_times()
    {
        var faces = Enumerable.Range(0, 4).Select(x => CreateFace("Characters/Prefabs/avatar_300001", x)).ToList();
        var blinks = faces.ConvertAll(_ => new List<double>());
        Run(30, () =>
        {
            Assert.False(faces.TrueForAll(HasClosedEyes));
            // Frames with closed eyes within a second of the last counted time belong to the same
            // blink, so closed eyes at 2.0 and 2.1 seconds count once.
            for (var i = 0; i < faces.Count; i++)
                if (HasClosedEyes(faces[i]) && (blinks[i].Count == 0 || world.Time.Now - blinks[i][^1] > 1)) blinks[i].Add(world.Time.Now);
        });
        Assert.All(blinks, times => Assert.InRange(times.Count, 5, 10));
    }

    [Fact]
    public void Character_laughs_for_a_moment_after_winning()
    {
        var face = CreateFace("Characters/Prefabs/avatar_300001", 0);
        face.Object.GetAbove<Animator>()!.SetTrigger("Win");
        Run(0.1f);
        // The laugh must hold in each of these frames. The following second is left unchecked,
        // because the laugh may end anywhere in it.
        Run(2, () => Assert.True(GetMesh(face) == face.laugh || GetMesh(face) == face.joy));
        Run(1);
        Run(3, () => Assert.False(GetMesh(face) == face.laugh || GetMesh(face) == face.joy));
    }

    [Fact]
    public void Sleeping_dog_keeps_its_eyes_closed()
    {
        var face = CreateFace("Environment/PetHome/Prefabs/Dog/Corgi", 0);
        var skin = face.Object.GetAbove<DogSkin>()!;
        skin.SetShapeWeight(0, 100);
        // The eyes must stay closed for 8 seconds without a gap, so an ordinary blink that opens
        // them again would fail.
        Run(8, () => Assert.True(HasClosedEyes(face) && !face.eyes!.IsActive));
        skin.SetShapeWeight(0, 0);
        Run(1);
        Assert.True(!HasClosedEyes(face) && face.eyes!.IsActive);
    }

    private static Mesh? GetMesh(Face face) => face.Get<Model>()!.Mesh;

    private static bool HasClosedEyes(Face face) => GetMesh(face) == face.blink;

    private Face CreateFace(string characterPath, float x)
    {
        var character = world.Assets.Find<Template>($"Assets/Art_Demo/{characterPath}.prefab")!.CreateObject();
        character.Transform.Position = new Vector3(x, 0, -54);
        return character.GetBelow<Face>()!;
    }

    private void Run(float seconds, Action? check = null)
    {
        // Makes 60 frames a second, so 2 seconds are 120 frames, and calls the check after each
        // one.
        for (var i = 0; i < seconds * 60; i++)
        {
            clock.Advance(TimeSpan.FromSeconds(1 / 60.0));
            world.RunFrame();
            check?.Invoke();
        }
    }
}
