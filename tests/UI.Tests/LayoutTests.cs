using System.Numerics;
using Engine;

namespace UI.Tests;

public sealed class LayoutTests
{
    [Fact]
    public void Row_closes_up_over_hidden_and_dying_children_and_its_parents_follow()
    {
        using var screen = new TestScreen("""
            <column name="outer" fit="both" padding="10 10 10 10">
              <row name="row" spacing="10">
                <panel name="a" size="100 50"/><panel name="b" size="100 50"/><panel name="c" size="100 50"/>
              </row>
            </column>
            """);
        var outer = screen.Window.Get<UIRect>()!;
        Assert.Equal(new Vector2(340, 70), outer.Actual);

        screen.Window.FindBelow("a")!.IsActive = false;
        screen.Run();
        Assert.Equal(new Vector2(230, 70), outer.Actual);

        // Asked for at once, the layout already does without what only goes at the end of the frame.
        screen.Window.FindBelow("b")!.Destroy();
        outer.LayoutNow();
        Assert.Equal(new Vector2(120, 70), outer.Actual);
        Assert.Equal(screen.MiddleOf("row"), screen.MiddleOf("c"));
    }

    [Fact]
    public void Points_of_a_turned_and_scaled_rectangle_are_found_again()
    {
        using var screen = new TestScreen("""<rect size="400 200" at="top right"><panel name="box" size="100 60" at="left"/></rect>""");
        screen.Window.Transform.LocalAngles = new Vector3(0, 0, 30);
        screen.Window.Transform.LocalScale = new Vector3(1.5f, 0.5f, 1);
        var box = screen.Get<UIRect>("box");
        var point = box.ToSurface(new Vector2(20, 10));
        Assert.True(Vector2.Distance(new Vector2(20, 10), box.FromSurface(point)) < 0.05f);
        Assert.Equal("box", screen.World.Ui.Find(point)?.Name);
        Assert.Null(screen.World.Ui.Find(box.ToSurface(new Vector2(20, 40))));
    }

    [Fact]
    public void Text_that_shrank_grows_again_with_its_box()
    {
        using var screen = new TestScreen("""<text size="120 60" value="摩天轮和旋转木马" shrinks="true" wraps="false"/>""");
        var small = screen.Picture();
        screen.Window.Get<UIRect>()!.Size = new Vector2(900, 60);
        screen.Run();
        var grown = screen.Picture();
        Assert.True(Ink(grown) > Ink(small) * 2);

        static int Ink(byte[] picture) => picture.Count(value => value > 0);
    }

    /// <summary>Every change marks what it moves: laid out anew, the window looks the same.</summary>
    [Fact]
    public void Window_looks_the_same_with_and_without_what_layouts_remember()
    {
        using var screen = new TestScreen("""<use template="Assets/Workbench/widgets.prefab"/>""");
        var texts = screen.Window.GetAllBelow<Text>(inactiveToo: true);
        var random = new Random(5);
        for (var round = 0; round < 40; round++)
        {
            var text = texts[random.Next(texts.Count)];
            var thing = text.Object;
            switch (random.Next(5))
            {
                case 0: text.Value = string.Concat(Enumerable.Repeat("乐园", random.Next(8))); break;
                case 1: thing.Parent!.IsActive = !thing.Parent.IsActive; break;
                case 2: thing.Parent!.ChildIndex = 0; break;
                case 3: text.Rect.Size = new Vector2(random.Next(300), random.Next(80)); break;
                default: thing.CopyTo(thing.Parent); break;
            }
            screen.Run();
            var kept = screen.Picture();
            screen.World.Ui.LayoutAnew();
            Assert.True(kept.AsSpan().SequenceEqual(screen.Picture()), $"Round {round}: \"{thing}\" changed without its window hearing of it.");
        }
    }
}
