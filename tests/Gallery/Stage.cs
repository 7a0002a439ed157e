using Microsoft.Extensions.Time.Testing;
using Platform;
using SkiaSharp;

namespace Gallery;

/// <summary>A client without a screen, on a clock that only its user turns.</summary>
public sealed class Stage : IDisposable
{
    public const double FrameTime = 1 / 60.0;

    /// <summary>The game's own content, as it lies in the project.</summary>
    public static string ContentFolder => ProjectContent.Folder;

    private static readonly FolderSource Content = new(ContentFolder);

    private readonly DirectoryInfo data = Directory.CreateTempSubdirectory("park-");
    private readonly World.Entry entry;

    /// <param name="clock">The clock to share with others.</param>
    /// <param name="lines">The way to a server; none leads nowhere.</param>
    public Stage(FakeTimeProvider? clock = null, QuietHost? host = null, IConnector? lines = null)
    {
        Clock = clock ?? new FakeTimeProvider();
        Host = host ?? new QuietHost();
        ComponentType.Register(typeof(UIRoot).Assembly);
        World = new World(Clock, seed: 1);
        World.Log.Written += Note;
        World.Assets.Faulty += error => Errors.Add(error.ToString());
        World.Assets.Add(Content);
        new ClientSettings { DataFolder = data.FullName, HostApp = Host, Lines = lines ?? new MemoryConnector(_ => { }) }.Install(World);
        entry = World.Enter();
        Hand = new Hand(World, Run);
    }

    /// <summary>Presses what the player sees.</summary>
    public Hand Hand { get; }

    public FakeTimeProvider Clock { get; }

    public World World { get; }

    public QuietHost Host { get; }

    /// <summary>What has gone wrong.</summary>
    public List<string> Errors { get; } = [];

    /// <summary>Runs frames of a sixtieth of a second for so long, one at least.</summary>
    public void Run(double seconds = FrameTime)
    {
        for (var i = Math.Max(Math.Round(seconds / FrameTime), 1); i > 0; i--)
        {
            Clock.Advance(TimeSpan.FromSeconds(FrameTime));
            World.RunFrame();
        }
    }

    /// <summary>The windows as they stand, over a plain sky.</summary>
    public byte[] Picture()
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

    /// <summary>Steps out of its world: who has several must say each time whose they mean.</summary>
    public void StepOut() => entry.Dispose();

    public void Dispose()
    {
        World.Dispose();
        entry.Dispose();
        // A picture that is still on its way to the disk finds no folder.
        World.Log.Written -= Note;
        for (var tries = 0; data.Exists; tries++)
        {
            try
            {
                data.Delete(recursive: true);
            }
            catch (IOException) when (tries < 20)
            {
                Thread.Sleep(50);
            }
            data.Refresh();
        }
    }

    private void Note(LogLine line)
    {
        if (line.Kind < LogKind.Error) return;
        lock (Errors) Errors.Add(line.Kind == LogKind.Exception ? $"{line.Text}\n{line.Stack}" : line.Text);
    }
}
