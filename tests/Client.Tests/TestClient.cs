using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

/// <summary>A client on a clock that the test turns. It fails the test on a logged error, unless the test expects one.</summary>
public sealed class TestClient : IDisposable
{
    private readonly Stage stage = new();

    public World World => stage.World;

    public FakeTimeProvider Clock => stage.Clock;

    public QuietHost Host => stage.Host;

    public Hand Hand => stage.Hand;

    /// <inheritdoc cref="Stage.Run"/>
    public void Run(double seconds = 0) => stage.Run(seconds);

    /// <summary>Runs until something holds for which other threads work. The client's clock doesn't run ahead of theirs.</summary>
    public void RunUntil(Func<bool> condition) => Patience.Until(() =>
    {
        Run();
        if (condition()) return true;
        Thread.Sleep(TimeSpan.FromSeconds(Stage.FrameTime));
        return false;
    });

    /// <summary>Adds a content file that stands in the test itself.</summary>
    public void Write(string path, string text) => World.Assets.Add(new TextSource(path, text));

    /// <summary>Takes the errors that the test expected.</summary>
    public List<string> TakeErrors()
    {
        lock (stage.Errors)
        {
            var taken = stage.Errors.ToList();
            stage.Errors.Clear();
            return taken;
        }
    }

    public void Dispose()
    {
        stage.Dispose();
        Faults.AssertNone(stage.Errors);
    }
}
