using System.Numerics;

namespace Engine.Tests;

public sealed class LongListTests
{
    private const string Page = """
        <object name="window">
          <UIRect size="400 300"/><Image/><Mask/>
          <ScrollView content="#content"/>
          <LongList view="#window" kinds="#kinds" spacing="10"/>
          <object name="content"><UIRect at="top wide"/></object>
          <object name="kinds" active="false">
            <object name="text"><UIRect at="top wide" size="0 50"/></object>
            <object name="picture"><UIRect at="top wide" size="0 150"/></object>
          </object>
        </object>
        """;

    [Fact]
    public void Thousands_of_entries_share_a_few_rows()
    {
        using var world = new TestWorld();
        var list = Open(world);
        var filled = 0;
        list.Show(5000, (row, index) =>
        {
            filled++;
            row.Tag = index.ToString();
        }, index => index % 10 == 3 ? "picture" : "text");
        Assert.Equal(["0", "1", "2", "3"], list.Rows.Values.Select(row => row.Tag));

        for (var at = 0; at < 3000; at += 40)
        {
            list.View.Scrolled = at;
            world.Run();
        }
        Assert.True(list.View.Content.Object.Children.Count < 12, "Rows that have left the view serve again.");
        Assert.InRange(filled, 30, 80);

        list.GoTo(4000);
        Assert.Equal("4000", list.Rows.Values.First(row => row.Get<UIRect>()!.Offset.Y <= -list.View.Scrolled).Tag);
        list.GoTo(4999);
        Assert.Equal(4999, list.Rows.Keys.Max());
    }

    [Fact]
    public void Rows_are_as_high_as_what_they_show_and_what_is_read_stays()
    {
        using var world = new TestWorld();
        var list = Open(world);
        list.Show(100, (row, index) => row.Get<UIRect>()!.Size = new Vector2(0, index % 2 == 0 ? 50 : 90));
        list.GoTo(50);
        var read = list.Rows[52];
        var place = read.Transform.Position.Y;
        list.View.Scrolled -= 60;
        world.Run();
        Assert.Equal(-60, (read.Transform.Position.Y - place) / (list.View.Transform.Scale.Y), 1f);
    }

    [Fact]
    public void What_is_read_stays_when_entries_come_before_it_and_the_last_is_long()
    {
        using var world = new TestWorld();
        var list = Open(world);
        Show(3, keepsPlace: false);
        list.GoTo(2);
        list.View.Scrolled -= 200;
        world.Run();
        var below = Below(2);
        Show(8, keepsPlace: true);
        list.GoTo(7, below);
        Assert.Equal(below, Below(7), 1f);

        void Show(int count, bool keepsPlace) => list.Show(
            count, (row, index) => row.Get<UIRect>()!.Size = new Vector2(0, index == count - 1 ? 700 : 120), null, keepsPlace);

        float Below(int index) => -list.Rows[index].Get<UIRect>()!.Offset.Y - list.View.Scrolled;
    }

    private static LongList Open(TestWorld world)
    {
        var canvas = new SceneObject("canvas");
        canvas.Add<UIRect>();
        canvas.Add<UICanvas>();
        var page = world.Read(Page).Make(canvas);
        world.Run();
        return page.Get<LongList>()!;
    }
}
