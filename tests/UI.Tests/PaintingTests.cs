/*
 * Renders small UI templates into off-screen surfaces and checks the result through pixels, image
 * sizes or allocations. A TestScreen first builds the window and runs a frame, so the elements
 * have their places before Paint draws them. Paint gets a scale of 0.5 here, so a position on the
 * screen must be halved to find its pixel. Expected pictures aren't stored: two tests paint a
 * second template that must give exactly the same bytes.
 */
using System.Numerics;
using Engine;
using Engine.Tests;
using SkiaSharp;

namespace UI.Tests;

public sealed class PaintingTests
{
    [Fact]
    public void Repainting_a_window_allocates_no_memory()
    {
        using var screen = new TestScreen(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "widgets.prefab.xml")));
        screen.RunFrames(30);
        using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
        var canvas = paper.Canvas;
        // The first paint stays outside the measurement, so that things created once and then kept
        // don't count.
        screen.World.Ui.Paint(canvas, 0.5f);
        Assert.Equal(0, Allocations.Measure(() => screen.World.Ui.Paint(canvas, 0.5f)));
    }

    /// <summary>Even a tiny file can contain a picture that takes up 64 MB of memory when it is unpacked.</summary>
    [Theory]
    [InlineData(160, 160, 40)]
    [InlineData(4000, 4000, 1000)]
    public void Picture_from_another_player_is_reduced_to_the_size_in_which_it_is_shown(int longest, int width, int height)
    {
        // The picture is four times as wide as high. A longest side of 160 must give 160 x 40, and
        // a limit of 4000 must leave the size as it is.
        using var bitmap = new SKBitmap(4000, 1000);
        using var png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        using var image = Sprite.Decode(png.AsSpan(), longest)!;
        Assert.Equal((width, height), (image.Width, image.Height));
    }

    /// <summary>
    /// If a character is as wide as the text size of 40, five fit into 210. Six would then break
    /// into 5 + 1, so 4 + 2 is expected, or 3 + 3 when the text is centred. Seven may stay 5 + 2.
    /// </summary>
    [Theory]
    [InlineData("0", "一二三四五六", "一二三四\n五六")]
    [InlineData("0", "一二三四五六。", "一二三四\n五六。")]
    [InlineData("0", "一二三四五六七", "一二三四五\n六七")]
    [InlineData("0.5", "一二三四五六", "一二三\n四五六")]
    [InlineData("0.5", "一二三四，五六", "一二三四，\n五六")]
    [InlineData("0.5", "一二\n三四五六七八", "一二\n三四五\n六七八")]
    public void Last_line_of_a_text_never_has_only_one_character(string align, string text, string lines)
    {
        Assert.Equal(Paint(lines), Paint(text));

        byte[] Paint(string text)
        {
            // The line break is written as a character reference, because an XML parser turns a
            // raw line break in an attribute into a space.
            using var screen = new TestScreen(
                $"<text align=\"{align} 0.5\" size=\"210 200\" textSize=\"40\" value=\"{text.Replace("\n", "&#10;")}\"/>");
            using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
            screen.World.Ui.Paint(paper.Canvas, 0.5f);
            using var image = paper.Snapshot();
            return image.PeekPixels().GetPixelSpan().ToArray();
        }
    }

    [Theory]
    [InlineData("#FFFFFF00", true)]
    [InlineData("#FFFFFF", false)]
    public void Enlarged_row_is_cut_off_only_when_its_list_has_a_visible_background(string picture, bool isWhole)
    {
        using var screen = new TestScreen($"""
            <image name="list" size="400 200" style="window" color="{picture}">
              <Mask radius="24"/><ScrollView content="#row"/>
              <rect name="row" size="400 200"><image at="fill" size="40 0" style="window"/></rect>
            </image>
            """);
        using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
        screen.World.Ui.Paint(paper.Canvas, 0.5f);
        using var image = paper.Snapshot();
        using var pixels = image.PeekPixels();
        var list = screen.FindComponent<UIRect>("list");
        // This point lies 6 units outside the list's edge, at half its height, where the row's
        // wider image shows unless it is cut off.
        var beside = list.ToSurface(list.Corner + new Vector2(-6, list.Height / 2)) / 2;
        Assert.Equal(isWhole, pixels.GetPixelColor((int)beside.X, (int)beside.Y).Alpha > 0);
    }

    [Fact]
    public void Invisible_list_does_not_move_the_objects_that_are_painted_after_it()
    {
        // Equal bytes prove that the hidden element leaves neither pixels nor a shifted canvas
        // behind for the image that follows it.
        Assert.Equal(Paint(""), Paint("""<rect at="right" size="40 40"><Mask/><AlphaGroup alpha="0"/></rect>"""));

        static byte[] Paint(string list)
        {
            using var screen = new TestScreen($"""<rect size="400 200">{list}<image size="40 40" style="window"/></rect>""");
            using var paper = SKSurface.Create(new SKImageInfo(1280, 720));
            screen.World.Ui.Paint(paper.Canvas, 0.5f);
            using var image = paper.Snapshot();
            return image.PeekPixels().GetPixelSpan().ToArray();
        }
    }
}
