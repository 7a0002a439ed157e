using Microsoft.Extensions.Time.Testing;

namespace Client.Tests;

/// <summary>
/// A client for tests, in which time passes only when the test runs it. The test fails if the client logs an unexpected error.
/// </summary>
public sealed class TestClient : IDisposable
{
    private readonly Stage stage = new();

    public World World => stage.World;

    public FakeTimeProvider Clock => stage.Clock;

    public TestHostApp HostApp => stage.Host;

    public Hand Hand => stage.Hand;

    /// <summary>Runs frames for the given time, but at least one frame.</summary>
    public void Run(double seconds = 0) => stage.Run(seconds);

    /// <summary>Runs the client in real time until a condition is true, so that other threads can finish their work.</summary>
    public void RunUntil(Func<bool> condition) => Patience.WaitUntil(() =>
    {
        Run();
        if (condition()) return true;
        Thread.Sleep(TimeSpan.FromSeconds(Stage.FrameTime));
        return false;
    });

    /// <summary>Adds a content file with the given text.</summary>
    public void AddFile(string path, string text) => World.Assets.Add(new TextSource(path, text));

    /// <summary>Returns the logged errors and removes them, so that they don't make the test fail.</summary>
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
        Faults.AssertNoErrors(stage.Errors);
    }
}
