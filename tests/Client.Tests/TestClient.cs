using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

/// <summary>A client whose clock is moved by the test. The test fails if the client logs an unexpected error.</summary>
public sealed class TestClient : IDisposable
{
    private readonly Stage stage = new();

    public World World => stage.World;

    public FakeTimeProvider Clock => stage.Clock;

    public TestHostApp HostApp => stage.Host;

    public Hand Hand => stage.Hand;

    /// <inheritdoc cref="Stage.Run"/>
    public void Run(double seconds = 0) => stage.Run(seconds);

    /// <summary>
    /// Runs the client until a condition is true. Use this to wait for other threads, because the client runs in real time meanwhile.
    /// </summary>
    public void RunUntil(Func<bool> condition) => Patience.WaitUntil(() =>
    {
        Run();
        if (condition()) return true;
        Thread.Sleep(TimeSpan.FromSeconds(Stage.FrameTime));
        return false;
    });

    /// <summary>Adds a content file with the given text.</summary>
    public void AddFile(string path, string text) => World.Assets.Add(new TextSource(path, text));

    /// <summary>Returns the errors that the test has expected, and removes them so that the test doesn't fail.</summary>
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
