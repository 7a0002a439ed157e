using Microsoft.Extensions.Time.Testing;

namespace Engine.Tests;

/// <summary>A game world for tests, in which time passes only when the test runs frames. Unexpected errors make the test fail.</summary>
public sealed class TestWorld : IDisposable
{
    private readonly FakeTimeProvider time = new();
    private readonly List<string> errors = [];
    private readonly World.Entry entry;

    public TestWorld()
    {
        ComponentType.Register(typeof(TestWorld).Assembly);
        World = new World(time, seed: 1);
        World.Log.Written += line =>
        {
            if (line.Kind >= LogKind.Error) errors.Add(line.Text);
        };
        World.Assets.ErrorFound += error => errors.Add(error.ToString());
        entry = World.Enter();
    }

    public World World { get; }

    /// <summary>Returns the errors so far and clears them, so that they don't make the test fail.</summary>
    public List<string> TakeErrors()
    {
        var taken = errors.ToList();
        errors.Clear();
        return taken;
    }

    /// <summary>Runs some frames, each of which lasts a sixtieth of a second by default.</summary>
    public void RunFrames(int frames = 1, double secondsPerFrame = 1 / 60.0)
    {
        for (var i = 0; i < frames; i++)
        {
            time.Advance(TimeSpan.FromSeconds(secondsPerFrame));
            World.RunFrame();
        }
    }

    public Template ReadTemplate(string xml)
    {
        World.Assets.Add(new TextSource("Assets/test.prefab", xml));
        World.Assets.ClearCache();
        return World.Assets.Find<Template>("Assets/test.prefab")!;
    }

    public void Dispose()
    {
        World.Dispose();
        entry.Dispose();
        Assert.Empty(errors);
    }
}
