/*
 * Tests the layout, hit testing and text drawing of the user interface. Each test builds a
 * TestScreen from markup, changes objects or the window size, and then compares sizes, positions
 * or whole pictures. Changes to objects are normally followed by RunFrames, which brings the
 * layout up to date, while some tests deliberately check the state without it. The last test
 * compares this updating with a complete recalculation after many random changes.
 */
using System.Numerics;
using Engine;

namespace UI.Tests;

public sealed class LayoutTests
{
    [Fact]
    public void Row_and_its_parents_shrink_when_children_are_hidden_or_destroyed()
    {
        using var screen = new TestScreen("""
            <column name="outer" fit="both" padding="10 10 10 10">
              <row name="row" spacing="10">
                <panel name="a" size="100 50"/><panel name="b" size="100 50"/><panel name="c" size="100 50"/>
              </row>
            </column>
            """);
        var outer = screen.Window.Get<UIRect>()!;
        // Three panels of 100, two gaps of 10 and a padding of 10 on both sides make 340. Without
        // one panel and its gap it is 230, and with a single panel 120.
        Assert.Equal(new Vector2(340, 70), outer.Actual);

        screen.Window.FindBelow("a")!.IsActive = false;
        screen.RunFrames();
        Assert.Equal(new Vector2(230, 70), outer.Actual);

        // The layout must already ignore this object, although it disappears only at the end of the frame.
        screen.Window.FindBelow("b")!.Destroy();
        outer.UpdateLayoutNow();
        Assert.Equal(new Vector2(120, 70), outer.Actual);
        // Only "c" is left, so it must fill the row and share its centre.
        Assert.Equal(screen.GetCenter("row"), screen.GetCenter("c"));
    }

    [Fact]
    public void Row_is_tall_enough_for_two_lines_of_text()
    {
        using var screen = new TestScreen("""
            <row size="400 0" fit="height"><panel size="200 40"/><text name="words" grow="1" textSize="40" value="摩天轮和旋转木马"/></row>
            """);
        var words = screen.FindComponent<Text>("words");
        // Makes sure that the words really need more lines at 200 than at 400. Otherwise the next
        // check would prove nothing.
        Assert.True(words.Measure(200).Y > words.Measure(400).Y);
        // The panel takes 200 of the 400, so the text grows to the other 200, and the row must be
        // as tall as the text at that width.
        Assert.Equal(words.Measure(200).Y, screen.Window.Get<UIRect>()!.Height, 0.1f);
    }

    [Fact]
    public void Click_is_located_correctly_in_a_rotated_and_scaled_rectangle()
    {
        using var screen = new TestScreen("""<rect size="400 200" at="top right"><panel name="box" size="100 60" at="left"/></rect>""");
        screen.Window.Transform.LocalAngles = new Vector3(0, 0, 30);
        screen.Window.Transform.LocalScale = new Vector3(1.5f, 0.5f, 1);
        var box = screen.FindComponent<UIRect>("box");
        // Points are relative to the centre of the box, which reaches 50 to each side and 30 up
        // and down. So (20, 10) lies inside.
        var point = box.ToSurface(new Vector2(20, 10));
        Assert.True(Vector2.Distance(new Vector2(20, 10), box.FromSurface(point)) < 0.05f);
        Assert.Equal("box", screen.World.Ui.FindObjectAt(point)?.Name);
        // 40 is above the upper edge at 30. The point still lies within the outer rectangle, which
        // must not catch clicks itself.
        Assert.Null(screen.World.Ui.FindObjectAt(box.ToSurface(new Vector2(20, 40))));
    }

    [Fact]
    public void Shrunk_text_grows_again_when_its_box_becomes_larger()
    {
        using var screen = new TestScreen("""<text size="120 60" value="摩天轮和旋转木马" shrinks="true" wraps="false"/>""");
        var small = screen.TakePicture();
        screen.Window.Get<UIRect>()!.Size = new Vector2(900, 60);
        screen.RunFrames();
        var grown = screen.TakePicture();
        // The size must be worked out anew from the wanted text size. If the shrunk size were
        // kept, the picture would have about the same amount of ink.
        Assert.True(CountInk(grown) > CountInk(small) * 2);

        static int CountInk(byte[] picture) => picture.Count(value => value > 0);
    }

    [Fact]
    public void Slightly_too_long_name_is_shrunk_instead_of_cut_off()
    {
        // The names differ only in their last character, so the pictures differ only if that
        // character is visible. Equal pictures below mean that the end was cut off.
        Assert.NotEqual(Draw("游客5951"), Draw("游客5952"));
        // A much longer name is cut off, because it would be unreadable if it were shrunk to fit.
        Assert.Equal(Draw("住在摩天轮下面的游客1"), Draw("住在摩天轮下面的游客2"));
        // These names differ from the third character on, so they must look different even if
        // their ends are missing.
        Assert.NotEqual(Draw("游客anna20260101"), Draw("游客ben2026010101"));

        static byte[] Draw(string name)
        {
            using var screen = new TestScreen($"""<text size="90 34" textSize="24" value="{name}" mostLines="1" shrinks="true"/>""");
            return screen.TakePicture();
        }
    }

    [Fact]
    public void Text_breaks_at_punctuation_instead_of_inside_a_word()
    {
        // The first picture has a forced line break at the wanted place. If the second one is
        // equal, the automatic break came at the same place.
        Assert.Equal(Draw("大炮，\\n打爆4个气球"), Draw("大炮，打爆4个气球"));
        // An opening quotation mark moves to the next line together with the quotation.
        Assert.Equal(Draw("我在这里说\\n“好的你来”", "0 0"), Draw("我在这里说“好的你来”", "0 0"));

        static byte[] Draw(string words, string align = "0.5 0.5")
        {
            using var screen = new TestScreen($"""<text size="198 124" textSize="29" align="{align}" value="{words}"/>""");
            return screen.TakePicture();
        }
    }

    [Fact]
    public void Element_uses_its_alternative_position_only_while_the_window_is_wide()
    {
        using var screen = new TestScreen("""
            <rect at="fill">
              <panel name="plate" size="400 100" at="bottom right" offset="-10 10">
                <WidePlace at="left" offset="20 0"/>
                <panel name="face" size="80 80" at="left"/>
              </panel>
            </rect>
            """);
        var surface = screen.World.Surface;
        surface.IsPortrait = true;
        // In the wide window the plate's middle is at 20 + 400 / 2 = 220. In the tall one, which
        // is 1080 units wide, it is at 1080 - 10 - 200 = 870 and 10 + 50 = 60 from the bottom. The
        // wide size comes twice to show that the plate also moves back.
        var screens = new[] { (1280, 720, new Vector2(220, 960)), (720, 1280, new Vector2(870, 60)), (1280, 720, new Vector2(220, 960)) };
        foreach (var (width, height, middle) in screens)
        {
            surface.Resize(width, height);
            screen.RunFrames();
            Assert.True(Vector2.Distance(middle, screen.GetCenter("plate")) < 0.1f);
            // The face sits at the left edge of the plate, so its middle is 200 - 40 = 160 to the
            // left of the plate's middle and must follow it.
            Assert.True(Vector2.Distance(middle - new Vector2(160, 0), screen.GetCenter("face")) < 0.1f);
        }
    }

    [Fact]
    public void Panel_is_enlarged_up_to_its_limit_in_a_tall_window()
    {
        using var screen = new TestScreen(
            """<rect at="fill"><panel name="plate" size="400 100"><WidePlace mostGrowth="1.5"/></panel></rect>""");
        foreach (var (width, height, scale) in new[] { (1280, 720, 1), (720, 1280, 1.5f), (900, 900, 1) })
        {
            screen.World.Surface.Resize(width, height);
            // No frame runs after the resize, so resizing alone must update the scale. The last
            // size shows that the enlargement is also undone.
            Assert.Equal(scale, screen.Window.FindBelow("plate")!.Transform.LocalScale.X);
        }
    }

    /// <summary>Recalculating the whole layout after each random change must not move anything.</summary>
    [Fact]
    public void Layout_is_up_to_date_after_random_changes()
    {
        using var screen = new TestScreen("""
            <column fit="both" spacing="8" padding="20 20 20 20">
              <row fit="width"><text value="小鸟"/><panel size="60 60"/></row>
              <row stretches="true"><column><text value="熊猫"/><text value="海豚"/></column><text value="狐狸"/></row>
              <panel size="300 200"><row at="top right" fit="both"><text value="企鹅"/><price value="5"/></row></panel>
              <grid cell="90 90" columns="3"><panel><text value="1"/></panel><panel/><panel/><panel/></grid>
              <row size="300 0" fit="height"><text value="猫头鹰"/><text value="今天的风向不错" grow="1"/></row>
              <rect size="300 0" fit="height"><Column/><text value="一只很长很长名字的企鹅来了又走"/><button text="好"/></rect>
            </column>
            """);
        // The fixed seed repeats the same changes in each run, so a failing round can be
        // reproduced.
        var random = new Random(5);
        for (var round = 0; round < 1000; round++)
        {
            // Hidden texts are included, so that a later round can show them again.
            var texts = screen.Window.GetAllBelow<Text>(inactiveToo: true);
            var text = texts[random.Next(texts.Count)];
            var thing = random.Next(2) == 0 ? text.Object : text.Object.Parent!;
            switch (random.Next(7))
            {
                case 0: text.Value = string.Concat(Enumerable.Repeat("乐园", random.Next(8))); break;
                // The window itself stays visible, because hiding it would leave nothing to
                // compare.
                case 1: thing.IsActive = !thing.IsActive || thing == screen.Window; break;
                case 2: thing.ChildIndex = 0; break;
                case 3: thing.Get<UIRect>()!.Size = new Vector2(random.Next(300), random.Next(80)); break;
                case 4: text.TextSize = random.Next(20, 60); break;
                // The limits on copying and destroying keep the number of texts moderate and above
                // zero. When a condition is not met, the round changes nothing but is still
                // checked.
                case 5 when texts.Count < 30 && thing != screen.Window: thing.CopyTo(thing.Parent); break;
                case 6 when texts.Count > 8 && thing == text.Object: thing.Destroy(); break;
            }
            screen.RunFrames();
            var rects = screen.Window.GetAllBelow<UIRect>();
            // The values are copied before the recalculation overwrites them. Both lists have the
            // same order, so they can be compared by index.
            var kept = rects.ConvertAll(rect => (rect.Actual, rect.Transform.LocalPosition));
            screen.World.Ui.RecalculateLayout();
            for (var i = 0; i < rects.Count; i++)
            {
                var (size, place) = kept[i];
                // Errors in size and position are added up, and the small tolerance below allows
                // for rounding.
                var off = Vector2.Distance(size, rects[i].Actual) + Vector3.Distance(place, rects[i].Transform.LocalPosition);
                Assert.True(
                    off < 0.05f,
                    $"Round {round}, \"{thing}\" changed: {rects[i].Object} was {size} at {place}, "
                        + $"should be {rects[i].Actual} at {rects[i].Transform.LocalPosition}.");
            }
        }
    }
}
