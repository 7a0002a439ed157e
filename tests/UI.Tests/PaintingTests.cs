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

    [Theory]
    [InlineData("0", "一二三四五六", "一二三四\n五六")]
    [InlineData("0", "一二三四五六。", "一二三四\n五六。")]
    [InlineData("0", "一二三四五六七", "一二三四五\n六七")]
    [InlineData("0.5", "一二三四五六", "一二三\n四五六")]
    [InlineData("0.5", "一二三四，五六", "一二三四，\n五六")]
    [InlineData("0.5", "一二\n三四五六七八", "一二\n三四五\n六七八")]
    public void The_last_line_is_never_much_shorter_where_that_looks_lost(string align, string text, string lines)
    {
        Assert.Equal(Paint(lines), Paint(text));

        byte[] Paint(string text)
        {
            using var screen = new TestScreen(
                $"<text align=\"{align} 0.5\" size=\"210 200\" textSize=\"40\" value=\"{text.Replace("\n", "&#10;")}\"/>");
            using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
            screen.World.Ui.Paint(paper.Canvas, 0.5f);
            using var image = paper.Snapshot();
            return image.PeekPixels().GetPixelSpan().ToArray();
        }
    }
}
