using Microsoft.Extensions.Time.Testing;
using Platform;
using SkiaSharp;

namespace Gallery;

/// <summary>A client for tests that needs no window. Time passes only when the test runs frames.</summary>
public sealed class Stage : IDisposable
{
    public const double FrameTime = 1 / 60.0;

    public static string ContentFolder => ProjectContent.Folder;

    private static readonly FolderSource Content = new(ContentFolder);

    private readonly DirectoryInfo dataFolder = Directory.CreateTempSubdirectory("park-");
    private readonly World.Entry entry;

    /// <param name="clock">A clock that the test also uses for other clients or a server.</param>
    /// <param name="connector">Connects the client to a server. Without it, the client stays offline.</param>
    public Stage(FakeTimeProvider? clock = null, TestHostApp? host = null, IConnector? connector = null)
    {
        Clock = clock ?? new FakeTimeProvider();
        Host = host ?? new TestHostApp();
        ComponentType.Register(typeof(UIRoot).Assembly);
        World = new World(Clock, seed: 1);
        World.Log.Written += AddError;
        World.Assets.ErrorFound += error => Errors.Add(error.ToString());
        World.Assets.Add(Content);
        new ClientSettings { DataFolder = dataFolder.FullName, HostApp = Host, Lines = connector ?? new MemoryConnector(_ => { }) }.ApplyTo(
            World);
        entry = World.Enter();
        Hand = new Hand(World, Run);
    }

    /// <summary>Simulates the player's mouse and keyboard.</summary>
    public Hand Hand { get; }

    public FakeTimeProvider Clock { get; }

    public World World { get; }

    public TestHostApp Host { get; }

    /// <summary>The errors that the client has reported so far.</summary>
    public List<string> Errors { get; } = [];

    /// <summary>Runs frames of a sixtieth of a second for the given time, but at least one frame.</summary>
    public void Run(double seconds = FrameTime)
    {
        for (var i = Math.Max(Math.Round(seconds / FrameTime), 1); i > 0; i--)
        {
            Clock.Advance(TimeSpan.FromSeconds(FrameTime));
            World.RunFrame();
        }
    }

    /// <summary>Returns a PNG picture of the open windows, on a plain background.</summary>
    public byte[] TakePicture()
    {
        var surface = World.Surface;
        using var paper = SKSurface.Create(
            new SKImageInfo((int)(surface.Width * surface.PixelsPerUnit), (int)(surface.Height * surface.PixelsPerUnit)));
        paper.Canvas.Clear(new SKColor(0x78, 0xBC, 0xFC));
        World.Ui.Paint(paper.Canvas, surface.PixelsPerUnit);
        using var image = paper.Snapshot();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    /// <summary>Leaves the client's world, for tests that switch between the worlds of several clients.</summary>
    public void LeaveWorld() => entry.Dispose();

    public void Dispose()
    {
        World.Dispose();
        entry.Dispose();
        // Ignore errors from now on, because the client may still be using the folder that is deleted next.
        World.Log.Written -= AddError;
        for (var tries = 0; dataFolder.Exists; tries++)
        {
            try
            {
                dataFolder.Delete(recursive: true);
            }
            catch (IOException) when (tries < 20)
            {
                Thread.Sleep(50);
            }
            dataFolder.Refresh();
        }
    }

    private void AddError(LogLine line)
    {
        if (line.Kind < LogKind.Error) return;
        lock (Errors) Errors.Add(line.Kind == LogKind.Exception ? $"{line.Text}\n{line.Stack}" : line.Text);
    }
}
