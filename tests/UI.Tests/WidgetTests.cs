using System.Numerics;
using Engine;

namespace UI.Tests;

public sealed class WidgetTests
{
    [Fact]
    public void Button_answers_the_pointer_only_where_nothing_covers_it()
    {
        using var screen = new TestScreen("""
            <rect size="1000 600">
              <button name="buy" text="购买"/>
              <panel name="cover" size="400 200" active="false"/>
            </rect>
            """);
        var clicks = 0;
        var buy = screen.Get<Button>("buy");
        buy.Click.Add(() => clicks++);

        screen.Click("buy");
        Assert.Equal(1, clicks);
        Assert.True(screen.World.Input.IsOverUi);

        // It isn't a click if the pointer is released beside the button. The button must then keep the size that an animation has given it.
        screen.Press(screen.MiddleOf("buy"));
        buy.Transform.LocalScale = Vector3.One;
        screen.MoveTo(new Vector2(5, 5));
        screen.Release();
        Assert.Equal((1, Vector3.One), (clicks, buy.Transform.LocalScale));
        Assert.False(screen.World.Input.IsOverUi);

        // It is a click if the button moves away from under the pointer, because the player meant to press it.
        screen.Press(screen.MiddleOf("buy"));
        screen.Get<UIRect>("buy").Offset += new Vector2(0, 200);
        screen.Run();
        screen.Release();
        Assert.Equal(2, clicks);

        buy.IsInteractable = false;
        screen.Click("buy");
        buy.IsInteractable = true;
        screen.Get<UIRect>("buy").Offset -= new Vector2(0, 200);
        screen.Window.FindBelow("cover")!.IsActive = true;
        screen.Click("buy");
        Assert.Equal(2, clicks);
    }

    [Fact]
    public void Toggles_of_a_group_give_way_to_each_other_and_tell_it()
    {
        using var screen = new TestScreen("""
            <row spacing="20">
              <ToggleGroup/>
              <tab name="all" text="全部"/>
              <tab name="done" text="已完成"/>
            </row>
            """);
        var (all, done) = (screen.Get<Toggle>("all"), screen.Get<Toggle>("done"));
        all.Group = done.Group = screen.Window.Get<ToggleGroup>();
        screen.Window.IsActive = false;
        screen.Window.IsActive = true;
        screen.Run();
        var heard = new List<string>();
        all.Changed.Add(on => heard.Add($"all {on}"));
        done.Changed.Add(on => heard.Add($"done {on}"));

        all.IsOn = true;
        screen.Click("done");
        screen.Click("done");
        done.SetSilently(true);
        Assert.Equal(["all True", "all False", "done True"], heard);
        Assert.Equal((false, true), (all.IsOn, done.IsOn));

        // A toggle that was hidden while another was selected must not appear as a second selection.
        done.Object.IsActive = false;
        all.IsOn = true;
        done.Object.IsActive = true;
        Assert.Equal((true, false), (all.IsOn, done.IsOn));
    }

    [Fact]
    public void Scrolled_content_follows_the_pointer_returns_from_beyond_its_end_and_rests_on_a_row()
    {
        using var screen = new TestScreen("""
            <scroll name="list" size="600 400" spacing="0">
              <panel size="0 200"/><panel size="0 200"/><panel size="0 200"/><panel size="0 200"/><panel size="0 200"/>
            </scroll>
            """);
        var view = screen.Window.Get<ScrollView>()!;
        Assert.Equal(600, view.Most);

        var middle = screen.MiddleOf("content");
        var start = new Vector2(screen.World.Surface.Width / 2, screen.World.Surface.Height / 2);
        screen.Press(start);
        screen.MoveTo(start + new Vector2(0, 130));
        Assert.Equal(130, view.Scrolled, 1f);
        screen.MoveTo(start - new Vector2(0, 300));
        Assert.True(view.Scrolled < 0, "The content can be pulled beyond its beginning.");
        screen.Release();
        screen.Run(90);
        Assert.Equal(0, view.Scrolled, 1f);
        Assert.Equal(middle, screen.MiddleOf("content"));

        view.Snap = 200;
        view.Scrolled = 290;
        screen.Run(90);
        Assert.Equal(200, view.Scrolled, 1f);
    }

    [Fact]
    public void A_finger_that_comes_down_on_a_gliding_list_stops_it_and_presses_nothing()
    {
        using var screen = new TestScreen("""
            <scroll name="list" size="400 400">
              <button name="row" text="1" size="400 900"/><panel size="0 900"/><panel size="0 900"/>
            </scroll>
            """);
        var (view, clicks) = (screen.Window.Get<ScrollView>()!, 0);
        screen.Get<Button>("row").Click.Add(() => clicks++);
        var start = new Vector2(screen.World.Surface.Width / 2, screen.World.Surface.Height / 2);
        screen.Press(start);
        for (var i = 1; i < 6; i++) screen.MoveTo(start + new Vector2(0, 20 * i));
        screen.Release();
        screen.Run(5);
        Assert.True(view.Scrolled > 130);
        screen.Press(start);
        var stopped = view.Scrolled;
        screen.Run(10);
        screen.Release();
        Assert.Equal((stopped, 0), (view.Scrolled, clicks));
        screen.Run(30);
        screen.Press(start);
        screen.Release();
        Assert.Equal(1, clicks);
    }

    /// <summary>The mouse reports its position 60 times a second, even at higher frame rates.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void A_flicked_list_glides_as_far_on_a_fast_screen(int framesEach)
    {
        using var screen = new TestScreen("""<scroll name="list" size="400 400"><panel size="0 9000"/></scroll>""", 60 * framesEach);
        var view = screen.Window.Get<ScrollView>()!;
        var start = new Vector2(screen.World.Surface.Width / 2, screen.World.Surface.Height / 2);
        screen.Press(start);
        for (var i = 1; i < 8; i++)
        {
            screen.MoveTo(start + new Vector2(0, 20 * i));
            screen.Run(framesEach - 1);
        }
        screen.Release();
        var from = view.Scrolled;
        screen.Run(120 * framesEach);
        Assert.InRange(view.Scrolled - from, 260, 330);
    }

    [Fact]
    public void Field_takes_typed_text_selects_copies_and_stops_at_its_limit()
    {
        using var screen = new TestScreen("""<input name="field" hint="昵称" most="6"/>""");
        var field = screen.Window.Get<InputField>()!;
        var copied = "";
        var ended = new List<string>();
        screen.World.Input.Copy = text => copied = text;
        field.Ended.Add(ended.Add);

        screen.Type("没有人听");
        Assert.Equal("", field.Value);

        screen.Click("field");
        screen.Type("小鸟🐦");
        screen.Type("ab🐼");
        // The panda isn't added, because only half of it would fit into the field.
        Assert.Equal("小鸟🐦ab", field.Value);

        screen.Strike(Key.Left);
        screen.Strike(Key.Left);
        screen.Strike(Key.Left, Key.Shift);
        screen.Strike(Key.C, Key.Control);
        Assert.Equal("🐦", copied);
        screen.Type("x");
        Assert.Equal("小鸟xab", field.Value);
        screen.Strike(Key.A, Key.Control);
        screen.Strike(Key.Backspace);
        screen.Type("新名字");
        screen.Strike(Key.Enter);
        screen.Run();
        Assert.Equal(["新名字"], ended);
        Assert.False(field.IsFocused);
    }

    [Fact]
    public void What_is_composed_stands_in_the_text_until_its_letters_are_chosen_or_it_is_given_up()
    {
        using var screen = new TestScreen("""<input name="field" hint="昵称"/>""");
        var field = screen.Window.Get<InputField>()!;
        screen.Click("field");
        screen.Type("小鸟");
        screen.Strike(Key.Left);
        var before = field.CaretBox.Low.X;
        Compose("da");
        Assert.Equal(("小鸟", "小da鸟"), (field.Value, field.Label.Value));
        Assert.True(field.CaretBox.Low.X > before, "The caret stands behind it.");
        // Click far behind the text. The field shows more letters than it contains, because some of them are still being composed.
        screen.Click("field");
        screen.Strike(Key.Left);
        Compose("");
        screen.Type("大");
        Assert.Equal(("小大鸟", "小大鸟"), (field.Value, field.Label.Value));

        // Composed text replaces the selected text only when it is finished.
        screen.Strike(Key.A, Key.Control);
        Compose("niao");
        Assert.Equal(("小大鸟", "niao"), (field.Value, field.Label.Value));
        // When the player leaves the field, the text that is still being composed counts as typed.
        screen.World.Input.Focus = null;
        screen.Run();
        Assert.Equal(("niao", "niao"), (field.Value, field.Label.Value));

        void Compose(string text)
        {
            screen.World.Input.Frame.Composition = text;
            screen.Run();
        }
    }

    /// <summary>In a slow frame, the last letters and the click on the send button arrive together.</summary>
    [Theory]
    [InlineData("send")]
    [InlineData("field")]
    public void What_was_typed_is_in_the_field_before_a_press_counts(string pressed)
    {
        using var screen = new TestScreen("""<column><input name="field"/><button name="send" text="发送" size="200 80"/></column>""");
        var (field, sent) = (screen.Get<InputField>("field"), "");
        screen.Get<Button>("send").Click.Add(() => sent = field.Value);
        field.Focus();
        screen.Type("小");
        screen.World.Input.Frame.Text = "明明";
        screen.World.Input.Frame.Strokes.Add(Key.Backspace);
        screen.Press(screen.MiddleOf(pressed));
        screen.Release();
        Assert.Equal("小明", field.Value);
        Assert.Equal(pressed == "send" ? "小明" : "", sent);
    }

    [Fact]
    public void Caret_of_a_long_text_stays_in_its_field_and_goes_where_the_pointer_points()
    {
        using var screen = new TestScreen("""<input name="field"/>""");
        var field = screen.Window.Get<InputField>()!;
        field.Focus();
        screen.Type(new string('乐', 40));
        var label = field.Label.Rect;
        var end = label.ToSurface(label.Corner + new Vector2(label.Width, 0)).X;
        Assert.True(end < screen.World.Surface.Width / 2, "The text has moved so far that its end shows.");

        // All 40 characters have the same width.
        var width = field.Label.Rect.Preferred().X / 40;
        var edge = screen.MiddleOf("field").X + 300 - 28;
        screen.Press(new Vector2(edge - width * 2.9f, screen.MiddleOf("field").Y));
        screen.Release();
        Assert.InRange(field.Caret, 36, 38);

        screen.Strike(Key.Home);
        Assert.Equal(0, field.Caret);
        var start = label.ToSurface(label.Corner).X;
        Assert.Equal(screen.MiddleOf("field").X - 300 + 28, start, 1f);
    }

    [Fact]
    public void Tags_count_only_where_the_template_asks_for_them()
    {
        using var screen = new TestScreen("""
            <column>
              <text name="plain" value="&lt;color=#FF0000&gt;小鸟&lt;/color&gt;&lt;sprite=1&gt;"/>
              <text name="rich" value="&lt;color=#FF0000&gt;小鸟&lt;/color&gt;&lt;sprite=1&gt;" hasTags="true" sprites="⭐ 🪙"/>
              <text name="same" value="小鸟🪙"/>
            </column>
            """);
        var same = screen.Get<UIRect>("same").Width;
        Assert.Equal(same, screen.Get<UIRect>("rich").Width, 1f);
        Assert.True(screen.Get<UIRect>("plain").Width > same * 3);
    }

    [Fact]
    public void A_stick_is_for_fingers_and_who_has_a_mouse_reads_the_keys()
    {
        using var screen = new TestScreen("""
            <rect at="fill">
              <panel name="stick" size="300 300" at="bottom left"><OnlyFor/></panel>
              <panel name="keys" size="200 60"><OnlyFor mouse="true" untilKey="true"/></panel>
            </rect>
            """);
        var (stick, keys) = (screen.MiddleOf("stick"), screen.MiddleOf("keys"));
        Assert.Equal((false, true), Shown());
        Tap(stick);
        Assert.Equal((true, false), Shown());

        screen.World.Input.Frame.IsFinger = false;
        screen.MoveTo(stick + new Vector2(40, 0));
        Assert.Equal((false, true), Shown());
        Tap(stick);
        Assert.Equal((true, false), Shown());

        // A player who uses the keyboard needs neither the joystick nor the key hints. A touch brings the joystick back.
        screen.Strike(Key.W, Key.W);
        screen.Run();
        Assert.Equal((false, false), Shown());
        Tap(stick);
        Assert.Equal((true, false), Shown());

        void Tap(Vector2 point)
        {
            screen.World.Input.Frame.IsFinger = true;
            screen.Press(point);
            screen.Release();
        }

        (bool, bool) Shown() => (screen.World.Ui.Find(stick) is not null, screen.World.Ui.Find(keys) is not null);
    }

    [Fact]
    public void What_is_pressed_in_the_world_keeps_the_pointer_until_it_is_let_go()
    {
        using var screen = new TestScreen("""<panel size="300 200" at="top left"/>""");
        new SceneObject("camera").Add<Camera>();
        var ball = new SceneObject("ball");
        ball.Transform.Position = new Vector3(0, 0, 5);
        ball.Add<SphereCollider>();
        var heard = ball.Add<PointerDiary>().Heard;
        var middle = screen.World.Surface.Size / 2;

        screen.Press(middle);
        screen.MoveTo(middle + new Vector2(1000, 0));
        screen.Release();
        screen.Run();
        Assert.Equal(["enter", "down", "up", "exit"], heard);

        // A press on a window must not reach the object behind it.
        screen.Window.Get<UIRect>()!.At = Anchor.Center;
        screen.Run();
        screen.Press(middle);
        screen.Release();
        Assert.Equal(4, heard.Count);
    }
}
