/*
 * Checks that scripts of timed lines become the right input for each frame. The constructor parses
 * the lines, and SetNextInput then writes the state for the current world time into the world's
 * input frame, so the tests alternate it with RunFrames. They read one and the same frame object
 * after each call, which shows a single frame's keys, text and pointer.
 */
using System.Numerics;

namespace Engine.Tests;

public class ScriptPlayerTests
{
    [Fact]
    public void Short_presses_in_a_script_are_noticed_when_frames_are_slow()
    {
        using var test = new TestWorld();
        var (frame, surface) = (test.World.Input.Frame, test.World.Surface);
        // The lines at 0.15 s and 0.2 s fall between the frames at 0.12 s and 0.24 s, so a player
        // that only looked at the current time would lose clicks. The comment and the blank line
        // must be skipped, and the space in the typed text must be kept.
        var player = new ScriptPlayer(
            [
                "# two clicks", "0.1 click 100 50", "0.15 click 200 50", "0.2 hold W 0.5", "", "0.2 type 你 好", "1 drag 0 0 640 360 0.2",
                "1.1 key Control+V", "2 quit"
            ]);
        var presses = new List<Vector2>();
        var wasDown = false;
        var (walked, typed, pasted, last) = (0, "", false, default(Vector2));
        // The limit of 30 frames, or 3.6 s, keeps a script that never ends from hanging the test.
        for (var i = 0; i < 30 && !player.IsDone; i++)
        {
            test.RunFrames(1, 0.12);
            player.SetNextInput(test.World);
            // Only a change from up to down counts as a press, so two clicks without a released
            // frame between them would count as one.
            if (frame.IsLeftButtonDown && !wasDown) presses.Add(frame.PointerPosition);
            if (!frame.IsLeftButtonDown && wasDown) last = frame.PointerPosition;
            wasDown = frame.IsLeftButtonDown;
            if (frame.HeldKeys.Contains(Key.W)) walked++;
            pasted |= frame.HeldKeys.Contains(Key.Control) && frame.KeyStrokes.Contains(Key.V);
            typed += frame.Text;
        }
        Assert.True(player.IsDone);
        Assert.Equal([surface.FromWindow(new(100, 50)), surface.FromWindow(new(200, 50)), surface.FromWindow(default)], presses);
        Assert.Equal(surface.FromWindow(new(640, 360)), last);
        // Holding W for 0.5 s covers about four frames of 0.12 s.
        Assert.InRange(walked, 4, 6);
        Assert.Equal("你 好", typed);
        Assert.True(pasted);
    }

    [Fact]
    public void Script_can_press_with_two_fingers_at_once()
    {
        using var test = new TestWorld();
        var (frame, surface) = (test.World.Input.Frame, test.World.Surface);
        var player = new ScriptPlayer(["0 touch 100 50 1", "0.3 second 200 50 300 50 0.5"]);
        player.SetNextInput(test.World);
        Assert.Equal((true, true, null), (frame.IsLeftButtonDown, frame.IsFinger, frame.SecondFinger));
        // The loop ends at 0.7 s, while the second finger is still down. The frame after it ends
        // at 0.9 s, past the finger's end at 0.3 + 0.5 = 0.8 s.
        for (var i = 0; i < 7; i++)
        {
            test.RunFrames(1, 0.1);
            player.SetNextInput(test.World);
        }
        Assert.Equal((true, surface.FromWindow(new(100, 50))), (frame.IsLeftButtonDown, frame.PointerPosition));
        Assert.Equal(surface.FromWindow(new(300, 50)).X, frame.SecondFinger!.Value.X, 1f);
        test.RunFrames(1, 0.2);
        player.SetNextInput(test.World);
        Assert.Null(frame.SecondFinger);
    }

    [Fact]
    public void Script_lines_with_the_same_time_are_played_in_order()
    {
        using var test = new TestWorld();
        var letters = "abcdefghijklmnopqrstuvwxyz";
        // The quit line comes first but is due last, so lines need sorting by time, and lines with
        // equal times must keep their order. The 26 letters matter: List.Sort uses insertion sort
        // for up to 16 items, so a shorter script could hide an unstable sort.
        new ScriptPlayer(letters.Select(letter => $"0 type {letter}").Prepend("1 quit")).SetNextInput(test.World);
        Assert.Equal(letters, test.World.Input.Frame.Text);
    }

    /// <summary>In a single frame, typed text would be applied before the key press.</summary>
    [Fact]
    public void Text_after_a_key_press_is_typed_in_a_later_frame()
    {
        using var test = new TestWorld();
        var player = new ScriptPlayer(["0 key Control+A", "0 type x"]);
        player.SetNextInput(test.World);
        Assert.Equal("", test.World.Input.Frame.Text);
        test.RunFrames(1, 0.1);
        player.SetNextInput(test.World);
        Assert.Equal("x", test.World.Input.Frame.Text);
    }

    [Fact]
    public void Film_continues_while_the_script_waits_for_a_button()
    {
        using var test = new TestWorld();
        var player = new ScriptPlayer(["0 film gone-", "0.1 film", "0.5 film ride-", "1 choose a button that never comes", "2 quit"]);
        var pictures = new List<string>();
        // The 52 frames reach 5.2 s, far beyond the quit line at 2 s, which the waiting line holds
        // back. Pictures are collected after each call because the player lists only those of the
        // current frame.
        for (var i = 0; i < 52; i++)
        {
            test.RunFrames(1, 0.1);
            player.SetNextInput(test.World);
            pictures.AddRange(player.Pictures);
        }
        Assert.Equal(["gone-000.png", "ride-000.png", "ride-002.png", "ride-004.png"], pictures);
    }

    [Theory]
    [InlineData("1 fly")]
    [InlineData("1,5 click 1 2")]
    [InlineData("soon click 1 2")]
    [InlineData("1 click 1")]
    [InlineData("1 hold Nothing 2")]
    [InlineData("1 picture")]
    public void Error_message_contains_the_invalid_script_line(string line)
    {
        // The valid first line shows that lines are counted from 1, and that errors appear on
        // construction, before anything is played.
        var failure = Assert.Throws<FormatException>(() => new ScriptPlayer(["1 quit", line]));
        Assert.Contains($"Line 2 of the script can't be played: \"{line}\"", failure.Message);
    }
}
