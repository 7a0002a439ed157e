/*
 * Checks a scrolling list that fills its row objects on demand, given only a count and a callback
 * per entry. Each test opens the same template through OpenList, passes the callback to Show, and
 * then moves the list with ScrollTo or by writing View.Scrolled. After writing Scrolled the tests
 * run a frame before they look at the rows, while after ScrollTo they read them at once.
 */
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
    public void Long_list_reuses_a_few_rows_for_thousands_of_entries()
    {
        using var world = new TestWorld();
        var list = OpenList(world);
        var filled = 0;
        list.Show(5000, (row, index) =>
        {
            filled++;
            row.Tag = index.ToString();
        }, index => index % 10 == 3 ? "picture" : "text");
        // Entries 0 to 2 take 60 units each with their spacing, so entry 3, a picture, starts at
        // 180 and ends at 330. That is past the view's height of 300, so a fifth row must not
        // exist yet.
        Assert.Equal(["0", "1", "2", "3"], list.Rows.Values.Select(row => row.Tag));

        for (var at = 0; at < 3000; at += 40)
        {
            list.View.Scrolled = at;
            world.RunFrames();
        }
        Assert.True(list.View.Content.Object.Children.Count < 12, "Rows that have left the view serve again.");
        // Ten entries take 9 * 60 + 160 = 700 units, so 3000 units pass about 43 entries. A list
        // that filled its visible rows again in each of the 75 frames would go far beyond 80.
        Assert.InRange(filled, 30, 80);

        list.ScrollTo(4000);
        Assert.Equal("4000", list.Rows.Values.First(row => row.Get<UIRect>()!.Offset.Y <= -list.View.Scrolled).Tag);
        list.ScrollTo(4999);
        Assert.Equal(4999, list.Rows.Keys.Max());
    }

    [Fact]
    public void Visible_rows_do_not_jump_while_scrolling_when_rows_differ_in_height()
    {
        using var world = new TestWorld();
        var list = OpenList(world);
        list.Show(100, (row, index) => row.Get<UIRect>()!.Size = new Vector2(0, index % 2 == 0 ? 50 : 90));
        list.ScrollTo(50);
        // Row 52 starts 160 units below the top (50 + 10 + 90 + 10). Scrolling back by 60 moves it
        // to 220, still in view, while entry 49 with its different height appears above.
        var visibleRow = list.Rows[52];
        var place = visibleRow.Transform.Position.Y;
        list.View.Scrolled -= 60;
        world.RunFrames();
        Assert.Equal(-60, (visibleRow.Transform.Position.Y - place) / (list.View.Transform.Scale.Y), 1f);
    }

    [Fact]
    public void Visible_entry_stays_in_place_when_entries_are_added_above_it()
    {
        using var world = new TestWorld();
        var list = OpenList(world);
        ShowEntries(3, keepsPlace: false);
        list.ScrollTo(2);
        list.View.Scrolled -= 200;
        world.RunFrames();
        var distanceFromTop = GetDistanceFromTop(2);
        // The tall entry is the last one, so index 2 of 3 and index 7 of 8 stand for the same
        // entry after five were added above it.
        ShowEntries(8, keepsPlace: true);
        list.ScrollTo(7, distanceFromTop);
        Assert.Equal(distanceFromTop, GetDistanceFromTop(7), 1f);

        void ShowEntries(int count, bool keepsPlace) => list.Show(
            count, (row, index) => row.Get<UIRect>()!.Size = new Vector2(0, index == count - 1 ? 700 : 120), null, keepsPlace);

        float GetDistanceFromTop(int index) => -list.Rows[index].Get<UIRect>()!.Offset.Y - list.View.Scrolled;
    }

    private static LongList OpenList(TestWorld world)
    {
        var canvas = new SceneObject("canvas");
        canvas.Add<UIRect>();
        canvas.Add<UICanvas>();
        var page = world.ReadTemplate(Page).CreateObject(canvas);
        world.RunFrames();
        return page.Get<LongList>()!;
    }
}
