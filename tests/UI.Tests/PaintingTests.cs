using SkiaSharp;

namespace UI.Tests;

public sealed class PaintingTests
{
    [Fact]
    public void Painting_a_window_again_allocates_nothing()
    {
        using var screen = new TestScreen("""<use template="Assets/Workbench/widgets.prefab"/>""");
        screen.Run(30);
        using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
        var canvas = paper.Canvas;
        for (var i = 0; i < 5; i++) screen.World.Ui.Paint(canvas, 0.5f);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 50; i++) screen.World.Ui.Paint(canvas, 0.5f);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }
}
