/*
 * Tests the widgets as a player uses them: a TestScreen shows a small template, simulated input
 * runs through whole frames, and the widgets' values and events are compared. Positions are looked
 * up at the moment of use, because elements may have moved since. Time passes only through
 * RunFrames, at 60 frames a second unless a test asks for another rate, so gliding and snapping
 * need enough frames to finish before they are checked.
 */
using System.Numerics;
using Engine;

namespace UI.Tests;

public sealed class WidgetTests
{
    [Fact]
    public void Button_reacts_to_clicks_only_when_nothing_covers_it()
    {
        using var screen = new TestScreen("""
            <rect size="1000 600">
              <button name="buy" text="购买"/>
              <panel name="cover" size="400 200" active="false"/>
            </rect>
            """);
        var clicks = 0;
        var buy = screen.FindComponent<Button>("buy");
        buy.Click.Add(() => clicks++);

        screen.Click("buy");
        Assert.Equal(1, clicks);
        Assert.True(screen.World.Input.IsOverUi);

        // Press the button, but release the pointer beside it. This isn't a click.
        screen.PressPointer(screen.GetCenter("buy"));
        // The scale is set while the button is held down, so the check below fails if one of the
        // next two frames changes it.
        buy.Transform.LocalScale = Vector3.One;
        screen.MovePointer(new Vector2(5, 5));
        screen.ReleasePointer();
        Assert.Equal((1, Vector3.One), (clicks, buy.Transform.LocalScale));
        Assert.False(screen.World.Input.IsOverUi);

        // A press counts as a click even if the button has moved away from the pointer, because the player meant to press it.
        screen.PressPointer(screen.GetCenter("buy"));
        screen.FindComponent<UIRect>("buy").Offset += new Vector2(0, 200);
        screen.RunFrames();
        screen.ReleasePointer();
        Assert.Equal(2, clicks);

        // Neither click may count. The first meets a disabled button. The second comes after the
        // button is enabled again and moved back to where the cover, which follows it in the
        // template, now lies.
        buy.IsInteractable = false;
        screen.Click("buy");
        buy.IsInteractable = true;
        screen.FindComponent<UIRect>("buy").Offset -= new Vector2(0, 200);
        screen.Window.FindBelow("cover")!.IsActive = true;
        screen.Click("buy");
        Assert.Equal(2, clicks);
    }

    [Fact]
    public void Only_one_toggle_of_a_group_is_selected_at_a_time()
    {
        using var screen = new TestScreen("""
            <row spacing="20">
              <ToggleGroup/>
              <tab name="all" text="全部"/>
              <tab name="done" text="已完成"/>
            </row>
            """);
        var (all, done) = (screen.FindComponent<Toggle>("all"), screen.FindComponent<Toggle>("done"));
        // The group is assigned after the toggles have become active. Switching the window off and
        // on makes them go through activation again with their group set.
        all.Group = done.Group = screen.Window.Get<ToggleGroup>();
        screen.Window.IsActive = false;
        screen.Window.IsActive = true;
        screen.RunFrames();
        var changes = new List<string>();
        all.Changed.Add(on => changes.Add($"all {on}"));
        done.Changed.Add(on => changes.Add($"done {on}"));

        // Selecting "all" gives the first event. The first click on "done" switches "all" off
        // before it reports itself, the second click changes nothing, and SetWithoutEvent stays
        // silent, so three entries remain.
        all.IsOn = true;
        screen.Click("done");
        screen.Click("done");
        done.SetWithoutEvent(true);
        Assert.Equal(["all True", "all False", "done True"], changes);
        Assert.Equal((false, true), (all.IsOn, done.IsOn));

        // A hidden toggle must lose its selection when another one is selected.
        done.Object.IsActive = false;
        all.IsOn = true;
        done.Object.IsActive = true;
        Assert.Equal((true, false), (all.IsOn, done.IsOn));
    }

    [Fact]
    public void List_follows_the_pointer_and_comes_to_rest_on_a_row()
    {
        using var screen = new TestScreen("""
            <scroll name="list" size="600 400" spacing="0">
              <panel size="0 200"/><panel size="0 200"/><panel size="0 200"/><panel size="0 200"/><panel size="0 200"/>
            </scroll>
            """);
        var view = screen.Window.Get<ScrollView>()!;
        // Five rows of 200 without spacing are 1000 high, and 400 of that is visible, which leaves
        // 600 to scroll.
        Assert.Equal(600, view.Most);

        var middle = screen.GetCenter("content");
        var start = new Vector2(screen.World.Surface.Width / 2, screen.World.Surface.Height / 2);
        screen.PressPointer(start);
        // Within its range, the list follows the pointer one to one: 130 units of movement scroll
        // by 130.
        screen.MovePointer(start + new Vector2(0, 130));
        Assert.Equal(130, view.Scrolled, 1f);
        screen.MovePointer(start - new Vector2(0, 300));
        Assert.True(view.Scrolled < 0, "The content can be pulled beyond its beginning.");
        // After the release, 90 frames give the list 1.5 seconds to spring back to its beginning.
        // The content's centre must then be where it was before the drag.
        screen.ReleasePointer();
        screen.RunFrames(90);
        Assert.Equal(0, view.Scrolled, 1f);
        Assert.Equal(middle, screen.GetCenter("content"));

        // With rows of 200, 290 is 1.45 rows, so the nearest place to rest is 200 and not 400.
        view.Snap = 200;
        view.Scrolled = 290;
        screen.RunFrames(90);
        Assert.Equal(200, view.Scrolled, 1f);
    }

    [Fact]
    public void Touch_stops_a_gliding_list_without_pressing_a_button()
    {
        using var screen = new TestScreen("""
            <scroll name="list" size="400 400">
              <button name="row" text="1" size="400 900"/><panel size="0 900"/><panel size="0 900"/>
            </scroll>
            """);
        var (view, clicks) = (screen.Window.Get<ScrollView>()!, 0);
        screen.FindComponent<Button>("row").Click.Add(() => clicks++);
        var start = new Vector2(screen.World.Surface.Width / 2, screen.World.Surface.Height / 2);
        screen.PressPointer(start);
        // Five steps of 20 drag the list by 100. A value above 130 after the release therefore
        // shows that it is gliding on by itself.
        for (var i = 1; i < 6; i++) screen.MovePointer(start + new Vector2(0, 20 * i));
        screen.ReleasePointer();
        screen.RunFrames(5);
        Assert.True(view.Scrolled > 130);
        screen.PressPointer(start);
        // The value is read after the press has been processed. It must not change in the
        // following ten frames, and the release must not click the button under the pointer.
        var stopped = view.Scrolled;
        screen.RunFrames(10);
        screen.ReleasePointer();
        Assert.Equal((stopped, 0), (view.Scrolled, clicks));
        // By now the list is at rest, and the button, 900 high, is still under the pointer. The
        // same touch therefore counts as a click.
        screen.RunFrames(30);
        screen.PressPointer(start);
        screen.ReleasePointer();
        Assert.Equal(1, clicks);
    }

    /// <summary>The mouse reports its position 60 times a second, even at higher frame rates.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void Flicked_list_glides_equally_far_at_any_frame_rate(int framesPerMouseReport)
    {
        // The frame rate grows with the parameter, so one mouse report lasts 1/60 of a second in
        // both cases: one frame at 60, or four at 240.
        using var screen = new TestScreen("""<scroll name="list" size="400 400"><panel size="0 9000"/></scroll>""", 60 * framesPerMouseReport);
        var view = screen.Window.Get<ScrollView>()!;
        var start = new Vector2(screen.World.Surface.Width / 2, screen.World.Surface.Height / 2);
        screen.PressPointer(start);
        for (var i = 1; i < 8; i++)
        {
            screen.MovePointer(start + new Vector2(0, 20 * i));
            // The remaining frames of a report see an unmoved pointer. A speed taken from the last
            // frame alone would be zero here at the higher rate.
            screen.RunFrames(framesPerMouseReport - 1);
        }
        screen.ReleasePointer();
        var from = view.Scrolled;
        // Both cases glide for two seconds, 120 or 480 frames, and must end in the same range.
        screen.RunFrames(120 * framesPerMouseReport);
        Assert.InRange(view.Scrolled - from, 260, 330);
    }

    [Fact]
    public void Input_field_accepts_text_up_to_its_limit_and_supports_shortcuts()
    {
        using var screen = new TestScreen("""<input name="field" hint="昵称" most="6"/>""");
        var field = screen.Window.Get<InputField>()!;
        var copied = "";
        var ended = new List<string>();
        // Replacing the callback lets the test see what is copied.
        screen.World.Input.CopyToClipboard = text => copied = text;
        field.Ended.Add(ended.Add);

        // The field has no focus yet, so this text must not reach it.
        screen.TypeText("没有人听");
        Assert.Equal("", field.Value);

        screen.Click("field");
        // An emoji takes two chars in a .NET string. The two Chinese characters, the bird and "ab"
        // thus make 2 + 2 + 2 = 6, which is the limit, although only five characters are visible.
        screen.TypeText("小鸟🐦");
        screen.TypeText("ab🐼");
        // The last emoji isn't added, because the field is full.
        Assert.Equal("小鸟🐦ab", field.Value);

        // Two steps lead back over "b" and "a". The step with Shift then selects the bird as a
        // whole, not half of its two chars, and the next typed letter replaces it.
        screen.PressKey(Key.Left);
        screen.PressKey(Key.Left);
        screen.PressKey(Key.Left, Key.Shift);
        screen.PressKey(Key.C, Key.Control);
        Assert.Equal("🐦", copied);
        screen.TypeText("x");
        Assert.Equal("小鸟xab", field.Value);
        screen.PressKey(Key.A, Key.Control);
        screen.PressKey(Key.Backspace);
        screen.TypeText("新名字");
        screen.PressKey(Key.Enter);
        // One more frame runs after Enter, and the list must still hold a single entry, so Ended
        // isn't raised again.
        screen.RunFrames();
        Assert.Equal(["新名字"], ended);
        Assert.False(field.IsFocused);
    }

    [Fact]
    public void Unfinished_word_is_shown_in_the_field_while_it_is_composed()
    {
        using var screen = new TestScreen("""<input name="field" hint="昵称"/>""");
        var field = screen.Window.Get<InputField>()!;
        screen.Click("field");
        screen.TypeText("小鸟");
        screen.PressKey(Key.Left);
        // The caret now stands between the two characters. Its position is kept to show that the
        // composed letters push it to the right.
        var before = field.CaretBox.Low.X;
        Compose("da");
        Assert.Equal(("小鸟", "小da鸟"), (field.Value, field.Label.Value));
        Assert.True(field.CaretBox.Low.X > before, "The caret stands behind it.");
        // Click behind the unfinished letters, which aren't part of the field's value yet.
        screen.Click("field");
        // The click puts the caret behind the value's second character, and Left brings it back
        // between the two. That is where the next character must go, without the two composed
        // letters being counted.
        screen.PressKey(Key.Left);
        Compose("");
        screen.TypeText("大");
        Assert.Equal(("小大鸟", "小大鸟"), (field.Value, field.Label.Value));

        // Composed text replaces the selected text only when it is finished.
        screen.PressKey(Key.A, Key.Control);
        Compose("niao");
        // The label already shows the new letters in place of the selection, while the value keeps
        // the old text until the composition ends.
        Assert.Equal(("小大鸟", "niao"), (field.Value, field.Label.Value));
        // When the player leaves the field, the text that is still being composed counts as typed.
        screen.World.Input.Focus = null;
        screen.RunFrames();
        Assert.Equal(("niao", "niao"), (field.Value, field.Label.Value));

        // Unlike typed text, the composition isn't cleared by RunFrames. It stays until the next
        // call, and an empty text ends it.
        void Compose(string text)
        {
            screen.World.Input.Frame.Composition = text;
            screen.RunFrames();
        }
    }

    [Theory]
    [InlineData("send")]
    [InlineData("field")]
    public void Typed_text_is_in_the_field_when_a_button_is_clicked_in_the_same_frame(string pressed)
    {
        using var screen = new TestScreen("""<column><input name="field"/><button name="send" text="发送" size="200 80"/></column>""");
        var (field, sent) = (screen.FindComponent<InputField>("field"), "");
        screen.FindComponent<Button>("send").Click.Add(() => sent = field.Value);
        field.Focus();
        screen.TypeText("小");
        // Text and key stroke wait together for the next frame, which PressPointer runs. Text must
        // be handled first: one character plus two makes three, and Backspace then removes the
        // last, which leaves the two expected below.
        screen.World.Input.Frame.Text = "明明";
        screen.World.Input.Frame.KeyStrokes.Add(Key.Backspace);
        screen.PressPointer(screen.GetCenter(pressed));
        screen.ReleasePointer();
        Assert.Equal("小明", field.Value);
        // The handler copies the field's value at the time of the click, so the button must see
        // the finished text. A press on the field itself sends nothing.
        Assert.Equal(pressed == "send" ? "小明" : "", sent);
    }

    [Fact]
    public void Caret_of_a_long_text_stays_visible_and_moves_to_where_the_player_clicks()
    {
        using var screen = new TestScreen("""<input name="field"/>""");
        var field = screen.Window.Get<InputField>()!;
        field.Focus();
        screen.TypeText(new string('乐', 40));
        var label = field.Label.Rect;
        var end = label.ToSurface(label.Corner + new Vector2(label.Width, 0)).X;
        Assert.True(end < screen.World.Surface.Width / 2, "The text has moved so far that its end shows.");

        // All 40 characters have the same width.
        var width = field.Label.Rect.GetPreferredSize().X / 40;
        // The visible text ends 272 units to the right of the field's centre, just as it starts
        // 272 units to the left of it after Home.
        var edge = screen.GetCenter("field").X + 300 - 28;
        // A click 2.9 characters before the end is at 40 - 2.9 = 37.1, so the nearest gap is 37.
        // One gap on either side is tolerated.
        screen.PressPointer(new Vector2(edge - width * 2.9f, screen.GetCenter("field").Y));
        screen.ReleasePointer();
        Assert.InRange(field.Caret, 36, 38);

        screen.PressKey(Key.Home);
        Assert.Equal(0, field.Caret);
        var start = label.ToSurface(label.Corner).X;
        Assert.Equal(screen.GetCenter("field").X - 300 + 28, start, 1f);
    }

    [Fact]
    public void Tags_in_a_text_work_only_when_the_template_enables_them()
    {
        // The angle brackets are escaped for XML, so the text elements receive the tags as
        // ordinary characters.
        using var screen = new TestScreen("""
            <column>
              <text name="plain" value="&lt;color=#FF0000&gt;小鸟&lt;/color&gt;&lt;sprite=1&gt;"/>
              <text name="rich" value="&lt;color=#FF0000&gt;小鸟&lt;/color&gt;&lt;sprite=1&gt;" hasTags="true" sprites="⭐ 🪙"/>
              <text name="same" value="小鸟🪙"/>
            </column>
            """);
        // Tags must take up no width, and sprite 1 is the second in the list, counted from zero.
        // The rich text is therefore as wide as the plain characters with the coin, while the
        // unprocessed tags make their line more than three times as wide.
        var same = screen.FindComponent<UIRect>("same").Width;
        Assert.Equal(same, screen.FindComponent<UIRect>("rich").Width, 1f);
        Assert.True(screen.FindComponent<UIRect>("plain").Width > same * 3);
    }

    [Fact]
    public void Joystick_is_shown_to_touch_players_and_key_hints_to_mouse_players()
    {
        using var screen = new TestScreen("""
            <rect at="fill">
              <panel name="stick" size="300 300" at="bottom left"><OnlyFor/></panel>
              <panel name="keys" size="200 60"><OnlyFor mouse="true" untilKey="true"/></panel>
            </rect>
            """);
        // Both points are taken once at the start, because GetVisibility also has to probe them
        // while a panel is hidden.
        var (stick, keys) = (screen.GetCenter("stick"), screen.GetCenter("keys"));
        Assert.Equal((false, true), GetVisibility());
        Tap(stick);
        Assert.Equal((true, false), GetVisibility());

        // Switching the device back to a mouse and moving it brings the key hints back, as no key
        // has been pressed so far.
        screen.World.Input.Frame.IsFinger = false;
        screen.MovePointer(stick + new Vector2(40, 0));
        Assert.Equal((false, true), GetVisibility());
        Tap(stick);
        Assert.Equal((true, false), GetVisibility());

        // Pressing a key hides the joystick, and the key hints stay hidden.
        screen.PressKey(Key.W, Key.W);
        screen.RunFrames();
        Assert.Equal((false, false), GetVisibility());
        Tap(stick);
        Assert.Equal((true, false), GetVisibility());

        void Tap(Vector2 point)
        {
            // The flag stays set after the tap, so later input counts as touch until a test step
            // resets it.
            screen.World.Input.Frame.IsFinger = true;
            screen.PressPointer(point);
            screen.ReleasePointer();
        }

        (bool, bool) GetVisibility() => (screen.World.Ui.FindObjectAt(stick) is not null, screen.World.Ui.FindObjectAt(keys) is not null);
    }

    [Fact]
    public void Pressed_object_keeps_receiving_pointer_events_until_the_mouse_button_is_released()
    {
        using var screen = new TestScreen("""<panel size="300 200" at="top left"/>""");
        // The ball can be hit only through a camera. It stands 5 units in front of it, which puts
        // it in the middle of the screen, away from the window in the corner.
        new SceneObject("camera").Add<Camera>();
        var ball = new SceneObject("ball");
        ball.Transform.Position = new Vector3(0, 0, 5);
        ball.Add<SphereCollider>();
        var events = ball.Add<PointerRecorder>().Events;
        var middle = screen.World.Surface.Size / 2;

        screen.PressPointer(middle);
        // The pointer leaves the ball while the button is held. "exit" must nevertheless come
        // after "up", because the pressed object keeps the pointer until the release.
        screen.MovePointer(middle + new Vector2(1000, 0));
        screen.ReleasePointer();
        screen.RunFrames();
        Assert.Equal(["enter", "down", "up", "exit"], events);

        // Move the window in front of the ball, so that a press can't reach the ball.
        screen.Window.Get<UIRect>()!.At = Anchor.Center;
        screen.RunFrames();
        screen.PressPointer(middle);
        screen.ReleasePointer();
        Assert.Equal(4, events.Count);
    }
}
