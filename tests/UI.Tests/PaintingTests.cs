using Engine.Tests;
using SkiaSharp;

namespace UI.Tests;

public sealed class PaintingTests
{
    [Fact]
    public void Painting_a_window_again_allocates_nothing()
    {
        using var screen = new TestScreen(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "widgets.prefab.xml")));
        screen.Run(30);
        using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
        var canvas = paper.Canvas;
        screen.World.Ui.Paint(canvas, 0.5f);
        Assert.Equal(0, Allocations.Of(() => screen.World.Ui.Paint(canvas, 0.5f)));
    }
}
